import type { Occurrence, ReservationBook } from './book'

/** Gives the places back; the occurrence stays, so that people see what became of it. */
export function release(book: ReservationBook, occurrence: Occurrence) {
  book.change(occurrence, (changed) => {
    changed.terminated = true
  })
}
