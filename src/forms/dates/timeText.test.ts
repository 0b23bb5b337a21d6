import { describe, expect, test } from 'vitest'
import { normaliseTimeText, readTimeText } from './timeText'

const english = { am: 'AM', pm: 'PM' }

describe('a typed time becomes one form', () => {
  test.each([
    ['9', '9:00'],
    ['09', '9:00'],
    ['9:0', '9:00'],
    ['930', '9:30'],
    ['0930', '9:30'],
    ['9:5', '9:05'],
    ['9h30', '9:30'],
    ['9.30', '9:30'],
    [' 9 30 ', '9:30'],
    ['2145', '21:45'],
    ['0', '0:00'],
    ['٩:٣٠', '9:30'],
    ['２１４５', '21:45'],
    ['00', '0:00'],
    ['9 pm', '9:00'],
    ['1:2:3', '1:23'],
    ['24', undefined],
    ['25:00', undefined],
    ['9:75', undefined],
    ['9:123', undefined],
    ['12345', undefined],
    ['', undefined],
    ['noon', undefined],
  ])('24 hours: %j', (typed, expected) => {
    expect(normaliseTimeText(typed, 'HH:mm', english, { text: '10:00' })).toBe(expected)
  })

  test.each([
    ['9', '10:00 AM', '9:00 AM'],
    ['9', '', undefined],
    ['9pm', '10:00 AM', '9:00 pm'],
    ['21:30', '', '9:30 PM'],
    ['13 am', '', '1:00 PM'],
    ['0', '3:00 PM', '12:00 AM'],
    ['00', '', '12:00 AM'],
    ['0:15', '', '12:15 AM'],
    ['12:30', '3:00 PM', '12:30 PM'],
    ['9 am pm', '', undefined],
    ['24', '', '12:00 PM'],
    ['25', '', undefined],
  ])('12 hours: %j over %j', (typed, text, expected) => {
    expect(normaliseTimeText(typed, 'h:mm a', english, { text })).toBe(expected)
    expect(normaliseTimeText(typed, 'h:mm tt', english, { text })).toBe(expected)
  })

  test('words with dots are words, not patterns', () => {
    const spanish = { am: 'a.m.', pm: 'p.m.' }
    expect(normaliseTimeText('9:30 p. m.', 'h:mm a', spanish)).toBe('9:30 p.m.')
    expect(normaliseTimeText('9 PM', 'h:mm a', spanish)).toBe('9:00 p.m.')
    expect(normaliseTimeText('9:30 (', 'h:mm a', { am: '(', pm: ')' })).toBe('9:30 (')
  })

  test('cultures without such words, or whose clock writes others, still know the half of the day', () => {
    expect(normaliseTimeText('9', 'HH:mm', { am: '', pm: '' })).toBe('9:00')
    const shown = { text: '3:00 in the afternoon', date: new Date(2025, 4, 6, 15) }
    expect(normaliseTimeText('4', 'h:mm a', english, shown)).toBe('4:00 PM')
  })
})

test.each([
  ['14:30', 14, 30],
  ['9:05', 9, 5],
  ['12:15 AM', 0, 15],
  ['12:15 PM', 12, 15],
  ['9:00 pm', 21, 0],
])('reads %s', (text, hour, minute) => {
  expect(readTimeText(text, english)).toEqual({ hour, minute })
})
