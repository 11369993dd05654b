import { inbox } from '../bound.ts'

const FILES = ['streams.json', 'profile.json', 'organizer', 'corrections.jsonl']

const KEYS = [
  ...['runs', 'places', 'start', 'lastRun', 'spent', 'mornings', 'health', 'drift', 'tries'],
  ...['always', 'spentAll', 'waiting', 'windows', 'notNow', 'merged', 'asked'],
]

/** Forgets all that was learned or kept about messages, and none of them. */
export function clearAll() {
  const { reads, events, files, state } = inbox()
  reads.clear()
  events.clear()
  for (const name of FILES) files.own().remove(name)
  for (const key of KEYS) state.del(`organize.${key}`)
}
