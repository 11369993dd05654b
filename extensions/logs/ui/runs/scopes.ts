import { dateWords } from '#packages/contracts'

/** Which runs are listed: a span that Logs knows by a word, or a day written as "2026-03-02". */
export type Scope = { span: 'today' | 'yesterday' | 'week' } | { day: string }

const SPANS = { today: 'Today', yesterday: 'Yesterday', week: 'This week' }

/** By the first part of an address; undefined when it names none. */
export function scopeAt(word = 'today'): Scope | undefined {
  if (Object.hasOwn(SPANS, word)) return { span: word as keyof typeof SPANS }
  return /^\d{4}-\d\d-\d\d$/.test(word) ? { day: word } : undefined
}

export function wordOf(scope: Scope): string {
  return 'day' in scope ? scope.day : scope.span
}

export function titleOf(scope: Scope): string {
  if ('span' in scope) return SPANS[scope.span]
  // A day that the month lacks carries over, as it does in the engine.
  const [year = 0, month = 0, day] = scope.day.split('-').map(Number)
  const time = new Date(year, month - 1, day).getTime()
  return dateWords(time, { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' })
}

export function emptyWords(scope: Scope): string {
  if ('day' in scope) return 'Nothing ran on that day.'
  return scope.span === 'yesterday'
    ? 'Nothing ran yesterday.'
    : `Nothing has run ${SPANS[scope.span].toLowerCase()}.`
}
