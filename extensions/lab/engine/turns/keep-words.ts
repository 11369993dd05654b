import { saidWith } from '#packages/agent'
import { type Problem, present } from '#packages/contracts'
import { sessionOf } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import type { LiveTurn } from '../types/thread.ts'
import type { TurnAsk } from '../types/turns.ts'

/** Opens a chat’s next exchange with what its agent never began to work on; gives its number. */
export function keepMessage(
  key: string,
  { text, files, wake }: Pick<TurnAsk, 'text' | 'files' | 'wake'>,
) {
  const { record } = lab().e.agents
  const chat = sessionOf(key)
  const exchange = record.exchanges(chat) + 1
  const { fields } = saidWith(text, files, wake?.shown)
  record.add({ kind: wake ? 'wake' : 'user', ...fields, chat, exchange })
  return exchange
}

/** Writes down what was said to a turn that failed before its agent could, and gives it its number. */
export function keepWords(turn: LiveTurn, ask: TurnAsk, problem: Problem) {
  const { record } = lab().e.agents
  const chat = sessionOf(turn.experiment)
  if (turn.n > 0 && turn.n <= record.exchanges(chat)) return
  const exchange = keepMessage(turn.experiment, ask)
  turn.n = exchange
  const { line, fix, detail } = problem
  record.add(present({ kind: 'failed', text: line, fix, detail, chat, exchange }))
}
