import type { Run } from '#packages/contracts'
import type { Session } from '#packages/sessions'
import type { FeatureState } from '../../types/feature-state.ts'
import type { ThreadRow } from '../../types/threads.ts'
import type { Look } from '../look.ts'
import { askTurn } from './ask-turn.ts'
import type { Built } from './built.ts'
import { endOf } from './end-of.ts'
import { type Exchange, exchangeTurns } from './exchange.ts'
import { type Fold, foldOf, stepsShown } from './fold.ts'

/**
 * The turns of a thread, made from what its session, its runs and its asks say now. With `since`
 * those of exchanges that haven’t changed may be left out, but never the last exchange’s.
 */
export function turnsOf(
  n: FeatureState,
  look: Look,
  session: Session,
  row: Pick<ThreadRow, 'kind' | 'state'>,
  since?: number,
): Built[] {
  const isChat = row.kind === 'chat'
  const exchanges = exchangesOf(n, session.id, isChat ? look.chatRuns(session.id) : [])
  const last = exchanges.at(-1)
  const live = row.state === 'working' || row.state === 'waiting'
  const turns = exchanges.flatMap((exchange) => {
    // A phone that follows a thread asks every second, and old exchanges are many.
    if (since !== undefined && exchange !== last && !mayHaveChanged(n, exchange, since)) return []
    const { turns, endNotes } = exchangeTurns(n, exchange)
    if (exchange === last && live) return turns
    for (const { fold } of turns) if (fold) fold.steps = fold.steps.map(endedStep)
    const main = exchange === last ? look.mainRun(session) : undefined
    return [...turns, ...endOf(n, exchange, { endNotes, main })]
  })
  if (isChat) addAsks(n, look, { session, exchanges, turns })
  return turns.map(withFold)
}

/** The exchanges of a thread, in order. A chat has a run for each, which starts before it. */
function exchangesOf(n: FeatureState, thread: string, runs: readonly Run[]): Exchange[] {
  const byNumber = Map.groupBy(n.e.sessions.of(thread), ({ exchange }) => exchange)
  return [...byNumber]
    .sort(([a], [b]) => a - b)
    .map(([number, entries]) => {
      const began = entries[0]?.at ?? 0
      return { number, entries, run: runs.findLast(({ started }) => started <= began) }
    })
}

function mayHaveChanged({ e }: FeatureState, { entries, run }: Exchange, since: number): boolean {
  if (run && (!e.runs.isEnded(run) || (run.ended ?? since) >= since)) return true
  if ((entries.at(-1)?.at ?? 0) >= since) return true
  // What a task works on changes without an entry.
  return entries.some((entry) => entry.kind === 'result' && entry.card?.task !== undefined)
}

/** Puts in the questions of a chat’s runs, of which its session has no note. */
function addAsks(
  n: FeatureState,
  look: Look,
  { session, exchanges, turns }: { session: Session; exchanges: Exchange[]; turns: Built[] },
) {
  const { asks } = n.e
  const turnIds = new Set(turns.map(({ turn }) => turn.id))
  const ownAsks = [...asks.waiting(), ...asks.answered(session.started)].filter((ask) => {
    if (!look.runOf(ask.run) || turnIds.has(`ask-${ask.id}`)) return false
    return look.threadsOfAsk(ask).includes(session.id)
  })
  for (const ask of ownAsks.sort((a, b) => a.at - b.at)) {
    const { at } = ask
    const { number = 0 } =
      exchanges.findLast(({ entries: [first] }) => first && first.at <= at) ??
      exchanges.at(-1) ??
      {}
    const before = turns.findIndex(({ turn, exchange }) => {
      return turn.at > at || ('end' in turn && exchange >= number && turn.at >= at)
    })
    turns.splice(before < 0 ? turns.length : before, 0, askTurn(n, ask, number))
  }
}

/** A step that its exchange left open was cut off, as by a crash. */
function endedStep(step: Fold['steps'][number]): Fold['steps'][number] {
  return step.state === 'doing' ? { ...step, state: 'failed' } : step
}

/** With the steps of its fold, which answers may have changed after the fold was closed. */
function withFold(built: Built): Built {
  const { fold, turn, upd } = built
  if (!fold) return built
  const { id, at, by } = turn
  const steps = stepsShown(fold.steps)
  return { ...built, turn: { id, at, by, steps, fold: foldOf(fold) }, upd: Math.max(upd, fold.upd) }
}
