import { type Run, usd } from '#packages/contracts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Built } from './built.ts'
import type { EndNote, Exchange } from './exchange.ts'
import { tookWords } from './fold.ts'

type EndWords = 'Worked' | 'Failed' | 'Stopped'

interface Said {
  endNotes: ReadonlySet<EndNote>
  /** The thread’s own run, for its last exchange. */
  main?: Run
}

/** The turn that tells how an exchange ended; none while it goes on, or when nothing was done. */
export function endOf(n: FeatureState, exchange: Exchange, said: Said): Built[] {
  const { number, entries, run } = exchange
  const [first, last] = [entries[0], entries.at(-1)]
  if (!first || !last) return []
  const endTurn = (at: number, words: EndWords, from: number, cost?: number): Built[] => {
    const end = { words, took: tookWords(at - from), cost: cost === undefined ? null : usd(cost) }
    return [{ turn: { id: `end-${number}`, at, by: 'mac', end }, exchange: number, upd: at }]
  }
  if (run) {
    const { runs } = n.e
    if (!runs.isEnded(run)) return []
    return endTurn(run.ended ?? last.at, wordsOfRun(run), run.started, runs.costOf(run.id))
  }
  const worked = entries.some(({ kind }) => ['assistant', 'call', 'note'].includes(kind))
  return worked ? endTurn(last.at, wordsOfNotes(said), first.at) : []
}

function wordsOfRun({ state }: Run): EndWords {
  if (state === 'failed') return 'Failed'
  return state === 'worked' ? 'Worked' : 'Stopped'
}

function wordsOfNotes({ endNotes, main }: Said): EndWords {
  if (endNotes.has('failed') || main?.state === 'failed') return 'Failed'
  return endNotes.has('stopped') || main?.state === 'stopped' ? 'Stopped' : 'Worked'
}
