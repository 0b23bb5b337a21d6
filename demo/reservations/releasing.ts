import type { Occurrence, ReservationBook } from './book'

/** Frees the places. The occurrence is kept, so that people see that it was released. */
export function release(book: ReservationBook, occurrence: Occurrence) {
  book.change(occurrence, (changed) => {
    changed.terminated = true
  })
}
