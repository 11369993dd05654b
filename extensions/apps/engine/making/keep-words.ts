import { openSteering, steering } from '#packages/agent'
import type { Problem } from '#packages/contracts'
import { apps } from '../bound.ts'
import { sessionOf } from '../mine/session-of.ts'
import type { LiveTurn } from './live-turns.ts'
import { recordIn } from './record.ts'

/** Writes down what was said to a turn that failed before its agent could. */
export function keepWords(
  turn: Pick<LiveTurn, 'folder' | 'n' | 'steering'>,
  words: string,
  { line }: Problem,
) {
  const { folder, n } = turn
  const { record } = apps().e.agents
  const opening = { chat: sessionOf(folder), exchange: n }
  if (record.exchanges(opening.chat) >= n) return
  record.add({ kind: 'user', text: words, ...opening })
  const write = (text: string) =>
    record.add({ kind: 'user', text, steer: { next: true }, ...opening })
  openSteering(turn.steering, write).close()
  record.add({ kind: 'failed', text: line, ...opening })
}

export const CUT_OFF = 'It stopped before the end.'

/** The same for a turn that the engine’s end cut off as early. */
export function keepCutOff(folder: string) {
  const { opening } = recordIn(folder)
  if (!opening) return
  const { n, words } = opening
  keepWords({ folder, n, steering: steering() }, words, { line: CUT_OFF })
}
