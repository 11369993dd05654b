import { saidWith } from '#packages/agent'
import { type Problem, present } from '#packages/contracts'
import { sessionOf } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import type { LiveTurn } from '../types/thread.ts'
import type { TurnAsk } from '../types/turns.ts'

/** Writes down what was said to a turn that failed before its agent could, and gives it its number. */
export function keepWords(turn: LiveTurn, { text, files, wake }: TurnAsk, problem: Problem) {
  const { record } = lab().e.agents
  const chat = sessionOf(turn.experiment)
  const exchange = record.exchanges(chat) + 1
  if (turn.n > 0 && turn.n < exchange) return
  turn.n = exchange
  const { fields } = saidWith(text, files, wake?.shown)
  record.add({ kind: wake ? 'wake' : 'user', ...fields, chat, exchange })
  const { line, fix, detail } = problem
  record.add(present({ kind: 'failed', text: line, fix, detail, chat, exchange }))
}
