import type { FoundId } from '../types/index.ts'
import { canonical, isPlain } from './canonical.ts'
import { setMember } from './set-member.ts'
import { isMs } from './times.ts'

// Without the flag for any case, which makes it three times slower.
const UUID = /\b[\da-fA-F]{8}-[\da-fA-F]{4}-[\da-fA-F]{4}-[\da-fA-F]{4}-[\da-fA-F]{12}\b/g

/*
 * Each request holds the whole chat, and most texts no id at all. A pattern that begins with a hyphen
 * passes over them five times quicker than one that begins with a word.
 */
const MAY_HOLD_UUID = /-[\da-fA-F]{4}-[\da-fA-F]{4}-/
const MAY_HOLD_ID = /-[\da-z]{11}/

/** "run-mfx2k9qa4f09c1": a prefix, eight letters of time and a random tail. */
const WHOLE = /\b([a-z][a-z\d_]*)-([\da-z]{8})([\da-z]{3,6})\b/g

/** "run-<t>4f09c1": as a request keeps it. */
const WITHOUT_TIME = /(?<=\b[a-z][a-z\d_]*)-<t>(?:<id>|[\da-z]{3,6}\b)/g

/** "run-<ms>-4f": made of a time in plain digits. */
const OF_MS = /(?<=\b[a-z][a-z\d_]*)-<ms>-[\da-z]{1,4}\b/g

const ANY = /\b([a-z][a-z\d_]*)-(?:<t>(?:<id>|([\da-z]{3,6})\b)|([\da-z]{8})([\da-z]{3,6})\b)/g

/** The value with placeholders for UUIDs and ids of ours. */
export function standStill<Value>(value: Value): Value {
  return stillValue(value) as Value
}

function stillValue(value: unknown): unknown {
  if (typeof value === 'string') return stillText(value)
  if (Array.isArray(value)) return value.map(stillValue)
  if (!isPlain(value)) return value
  const still: Record<string, unknown> = {}
  for (const name of Object.keys(value)) setMember(still, stillText(name), stillValue(value[name]))
  return still
}

function stillText(text: string): string {
  if (!text.includes('-')) return text
  const still = replaceUuids(text, () => '<uuid>')
    .replace(WITHOUT_TIME, '-<id>')
    .replace(OF_MS, '-<id>')
  return replaceIds(still, ({ prefix }) => `${prefix}-<id>`)
}

/** The text with another word for each id of ours that tells a time. */
export function replaceIds(text: string, wordFor: (id: Required<FoundId>) => string): string {
  if (!MAY_HOLD_ID.test(text)) return text
  return text.replace(WHOLE, (id: string, prefix: string, letters: string, tail: string) => {
    const time = Number.parseInt(letters, 36)
    return isMs(time) ? wordFor({ id, prefix, time, tail }) : id
  })
}

/** The text with another word for each UUID. */
export function replaceUuids(text: string, wordFor: (uuid: string) => string): string {
  return MAY_HOLD_UUID.test(text) ? text.replace(UUID, wordFor) : text
}

/** In the order of the canonical text. */
export function uuidsIn(value: unknown): string[] {
  return canonical(value).match(UUID) ?? []
}

/** The ids of ours, members sorted. */
export function idsIn(value: unknown): FoundId[] {
  if (typeof value === 'string') return idsInText(value)
  if (Array.isArray(value)) return value.flatMap(idsIn)
  if (!isPlain(value)) return []
  const names = Object.keys(value).sort()
  return names.flatMap((name) =>
    value[name] === undefined ? [] : [...idsInText(name), ...idsIn(value[name])],
  )
}

function idsInText(text: string): FoundId[] {
  return [...text.matchAll(ANY)].flatMap(([id, prefix = '', keptTail, letters, tail]) => {
    if (letters === undefined) return [{ id, prefix, ...(keptTail && { tail: keptTail }) }]
    const time = Number.parseInt(letters, 36)
    return isMs(time) ? [{ id, prefix, time, tail }] : []
  })
}
