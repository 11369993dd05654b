import { keyOf } from '../normal/key-of.ts'
import { longestFirst } from '../normal/scrub.ts'
import type { RecordedCall } from '../types/index.ts'

/** A key is tried before it is kept, and until then it was a word like any other. */
export function withoutLateSecrets(calls: RecordedCall[], late: readonly string[]): RecordedCall[] {
  const texts = longestFirst(late).map((secret) => JSON.stringify(secret).slice(1, -1))
  if (texts.length === 0) return calls
  const turns = new Map<string, number>()
  return calls.map((call) => {
    const json = JSON.stringify(call)
    const clean = texts.reduce((text, secret) => text.replaceAll(secret, '<key>'), json)
    const kept: RecordedCall = clean === json ? call : JSON.parse(clean)
    const key = keyOf(kept.request)
    const turn = (turns.get(key) ?? 0) + 1
    turns.set(key, turn)
    return { ...kept, key, turn }
  })
}
