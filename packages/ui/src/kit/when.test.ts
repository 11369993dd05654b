import assert from 'node:assert/strict'
import { test } from 'node:test'
import { when } from './when.ts'

const at = (text: string) => new Date(text).getTime()
const now = at('2027-01-04T09:30')

const DAY = { weekday: 'short' } as const
const DATE = { day: 'numeric', month: 'short' } as const
const FULL = { ...DATE, year: 'numeric' } as const

for (const [time, words, why] of [
  ['2027-01-04T09:29:30', 'now', 'within a minute'],
  ['2027-01-04T00:05', '0:05', 'today'],
  ['2027-01-03T23:50', DAY, 'last night isn’t today'],
  ['2026-12-29T08:00', DAY, 'six days back'],
  ['2026-12-28T10:00', DATE, 'a week back the weekday would be today’s'],
  ['2026-01-28T10:00', FULL, 'nearly a year back'],
  ['2027-01-05T08:00', DATE, 'tomorrow'],
] as const) {
  test(`${time}: ${why}`, () => {
    const read = typeof words === 'string' ? words : new Date(time).toLocaleDateString([], words)
    assert.equal(when(at(time), now), read)
  })
}

test('what is no time has no words', () => assert.equal(when(Number.NaN, now), ''))
