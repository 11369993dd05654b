import { openSteering, saidWith, type TurnResult } from '#packages/agent'
import { type Problem, problemOf } from '#packages/contracts'
import { kindOf } from '../words/failure-kinds.ts'
import { type Exchange, type LoopParts, plainWords } from './exchange.ts'
import type { Going } from './going.ts'
import type { TurnWords } from './turn-input.ts'

/** A model turn, as far as it came. */
export interface TurnUnderWay {
  chat: string
  said: TurnWords
  going: Going
  n?: number
  run?: string
  exchange?: Exchange
}

/** Ends the run of a turn that answered, and notes what it handed on. */
export function settleTurn(
  { e }: LoopParts,
  { run = '', exchange }: TurnUnderWay,
  { ended, tasks }: TurnResult,
) {
  const { runs } = e
  const last = runs.stepsOf(run).findLast(({ state }) => state !== 'doing')
  if (ended === 'stopped' || runs.isStopped(run)) runs.end(run, 'stopped')
  // A last step that the person can mend is no break of the turn.
  else if (last?.state === 'failed' && !kindOf(last.text)) {
    runs.end(run, 'failed', { error: { line: plainWords(e)(last.text) } })
  } else runs.end(run, 'worked')
  exchange?.adoptOpen()
  exchange?.handedTo(tasks)
}

/** Ends the run of a turn that threw, and writes down what the turn itself didn’t get to write. */
export function failTurn(
  { e, record }: LoopParts,
  { chat, said, going, run, n }: TurnUnderWay,
  problem: Problem,
) {
  const { line, fix, detail } = problem
  const stopped = going.abort.signal.aborted
  if (!run) e.log(`chat: a turn of ${chat} couldn’t start: ${line}`, detail)
  else if (stopped) e.runs.end(run, 'stopped')
  else e.runs.end(run, kindOf(line) ? 'worked' : 'failed', { error: problem })

  try {
    const exchange = n ?? record.exchanges(chat) + 1
    const written = record.of(chat).filter((entry) => entry.exchange === exchange)
    if (!written.some(({ kind }) => kind === 'user' || kind === 'wake')) {
      const { fields } = saidWith(said.text, said.files, said.shown, said.images)
      record.add({ kind: said.job ? 'wake' : 'user', chat, exchange, ...fields })
    }
    // What was said before the turn came to hear it.
    openSteering(going.steering, (text, files, shown, wake) => {
      const { fields } = saidWith(text, files, shown)
      return record.add({ kind: wake ? 'wake' : 'user', chat, exchange, ...fields })
    }).close()
    if (stopped || written.some(({ kind }) => kind === 'failed')) return
    const more = { ...(fix ? { fix } : {}), ...(detail ? { detail } : {}) }
    record.add({ kind: 'failed', chat, exchange, text: line, ...more })
  } catch (error) {
    const { line, detail } = problemOf(error)
    e.log(`chat: a failed turn of ${chat} couldn’t be written down: ${line}`, detail)
  }
}

/** What the model wrote before Stop stays. */
export function keepDraft({ e, chats, record }: LoopParts, { chat, run, n }: TurnUnderWay) {
  const draft = chats.drafts.get(chat)?.trim()
  if (!draft || !run || e.runs.get(run)?.state !== 'stopped') return
  const isKept = record
    .of(chat)
    .filter((entry) => entry.exchange === n && entry.kind === 'assistant')
    .some(({ text }) => text?.trim() === draft)
  if (!isKept) record.add({ kind: 'assistant', chat, exchange: n, text: draft })
}
