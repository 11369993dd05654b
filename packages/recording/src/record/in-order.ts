import type { RecordedCall } from '../types/index.ts'

/** In the order in which they began, numbered anew. */
export function inOrder(calls: RecordedCall[]): RecordedCall[] {
  const sorted = calls.toSorted((a, b) => a.at - b.at || a.n - b.n)
  const places = new Map(sorted.map(({ n }, place) => [n, place]))
  return sorted.map((call, n) => {
    if (call.seam !== 'fetch' || !call.poll) return { ...call, n }
    const { from } = call.poll
    const origin = from === null ? undefined : places.get(from)
    return { ...call, n, poll: { ...call.poll, from: origin ?? null } }
  })
}
