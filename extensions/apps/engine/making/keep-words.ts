import { openSteering } from '#packages/agent'
import type { Problem } from '#packages/contracts'
import { apps } from '../bound.ts'
import { sessionOf } from '../mine/session-of.ts'
import type { LiveTurn } from './live-turns.ts'

/** Writes down what was said to a turn that failed before its agent could. */
export function keepWords({ folder, n, steering }: LiveTurn, words: string, { line }: Problem) {
  const { record } = apps().e.agents
  const opening = { chat: sessionOf(folder), exchange: n }
  if (record.exchanges(opening.chat) >= n) return
  record.add({ kind: 'user', text: words, ...opening })
  const write = (text: string) =>
    record.add({ kind: 'user', text, steer: { next: true }, ...opening })
  openSteering(steering, write).close()
  record.add({ kind: 'failed', text: line, ...opening })
}
