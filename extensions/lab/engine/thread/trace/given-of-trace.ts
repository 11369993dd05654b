import { type GivenView, givenOf, type KeptRound, resolve } from '#packages/agent'
import { present } from '#packages/contracts'
import type { SessionEntry } from '#packages/sessions'
import type { TraceHead, TraceLine, TraceLineOf } from '../../types/trace.ts'
import { replyIn } from './reply-in.ts'

/** What the model was given, round by round; `entries` are the turn’s. */
export function givenOfTrace(
  trace: readonly TraceLine[],
  entries: readonly SessionEntry[],
  head?: TraceHead,
): GivenView | undefined {
  const reply = replyIn(entries)?.text
  const rounds = roundsIn(trace).map((round) =>
    round.helper && !round.answer && reply
      ? { ...round, answer: { text: reply, calls: [] } }
      : round,
  )
  const company = head?.runner === 'helper' ? undefined : head?.model.provider
  return givenOf(
    resolve(rounds).filter(({ whole }) => whole),
    present({ company }),
  )
}

/** Each with the answer that came to it. */
function roundsIn(trace: readonly TraceLine[]): KeptRound[] {
  const rounds: KeptRound[] = []
  for (const line of trace) {
    const last = rounds.at(-1)
    if (line.kind === 'sent') {
      const { t: _, kind: __, ...round } = line
      rounds.push(round)
    } else if (line.kind === 'round' && last && !last.answer) {
      Object.assign(last, answerOf(line))
    }
  }
  return rounds
}

function answerOf({ text = '', calls = [], cost, ...line }: TraceLineOf<'round'>) {
  const tokens = present({ in: line.in, out: line.out, cached: line.cached })
  return { answer: { text, calls }, tokens, cost }
}
