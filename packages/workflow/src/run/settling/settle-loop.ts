import { inWords, messageOf } from '#packages/contracts'
import type { GraphValue } from '../../graph.ts'
import { holdBehind } from '../check/hold-behind.ts'
import { type ItemPath, keyAt } from '../item-path.ts'
import { textOf } from '../text.ts'
import type { RunUnderWay, Settled } from '../under-way.ts'
import { valueInWords } from '../value-in-words.ts'
import { valueAt } from '../values.ts'
import type { PlannedLoop, PlannedStep } from './plan.ts'
import { heldBack, keepResult, recordEnd } from './record.ts'
import { scopeAt } from './scope-at.ts'
import {
  allHeld,
  guardsHold,
  type Lacking,
  lackingOf,
  NOT_ITS_CASE,
  waitedInVain,
} from './waiting.ts'

/** The most steps that the loops of a run begin: what it knows of millions would fill the memory. */
const MOST_LOOPED = 500_000

/** Why a loop has no list to go over. */
interface Closed {
  ended: 'skipped' | 'failed'
  reason: string
}

/** Runs all items of a loop at once; what an each gathers from them is its result. */
export async function settleLoop(
  run: RunUnderWay,
  planned: PlannedLoop,
  path: ItemPath,
): Promise<Settled> {
  const { loop, needs, inside } = planned
  const lacking = await lackingOf(run, needs, path)
  if (allHeld(run, lacking)) return holdLoop(run, planned, path, lacking)
  const list = loopItems(run, planned, path, lacking)
  if (!Array.isArray(list)) return closeLoop(run, planned, path, list)

  run.lists.set(keyAt(loop.id, path), list)
  const settling: Promise<Settled>[] = []
  for (const index of list.keys()) {
    await run.turn()
    for (const id of inside) settling.push(run.settle(id, [...path, index]))
  }
  await Promise.all(settling)
  return loop.gives ? gather(run, planned, loop.gives, path, list.length) : 'done'
}

function loopItems(
  run: RunUnderWay,
  { loop, around, inside }: PlannedLoop,
  path: ItemPath,
  lacking: readonly Lacking[],
): unknown[] | Closed {
  if (lacking.length > 0) return { ended: 'skipped', reason: waitedInVain(lacking) }
  try {
    const scope = scopeAt(run, around, path)
    if (!guardsHold(loop.when, scope)) return { ended: 'skipped', reason: NOT_ITS_CASE }
    const list = valueAt(loop.over, scope)
    if (!Array.isArray(list)) {
      throw new Error(`the list of its loop is ${valueInWords(list)}, not a list`)
    }
    run.looped += list.length * Math.max(1, inside.length)
    if (run.looped <= MOST_LOOPED) return list
    const [items, most] = [list.length, MOST_LOOPED].map((count) => count.toLocaleString('en-US'))
    throw new Error(
      `the list of its loop has ${items} items, and the loops of a run take ${most} steps at most`,
    )
  } catch (error) {
    return { ended: 'failed', reason: messageOf(error) }
  }
}

/** Without a list, what stands directly inside is told once, not for each item. */
function closeLoop(
  run: RunUnderWay,
  { loop, inside }: PlannedLoop,
  path: ItemPath,
  closed: Closed,
): Settled {
  const steps = closed.ended === 'failed' ? toldOf(run, inside) : stepsOf(run, inside)
  for (const { node } of steps) recordEnd(run, node, path, closed)
  if (loop.gives) recordEnd(run, loop, path, closed)
  return closed.ended
}

function holdLoop(
  run: RunUnderWay,
  { loop, inside }: PlannedLoop,
  path: ItemPath,
  lacking: readonly Lacking[],
): Settled {
  for (const { node } of toldOf(run, inside)) {
    recordEnd(run, node, path, heldBack(holdBehind(run, node, path, lacking)))
  }
  if (loop.gives) recordEnd(run, loop, path, gatheredNothing(lacking))
  return 'held'
}

async function gather(
  run: RunUnderWay,
  { loop, around, gives }: PlannedLoop,
  value: GraphValue,
  path: ItemPath,
  length: number,
): Promise<Settled> {
  const gathered: unknown[] = []
  for (let index = 0; index < length; index++) {
    const item = [...path, index]
    await run.turn()
    const lacking = await lackingOf(run, gives, item)
    if (allHeld(run, lacking)) {
      recordEnd(run, loop, path, gatheredNothing(lacking))
      return 'held'
    }
    try {
      if (lacking.length > 0) throw new Error(waitedInVain(lacking))
      gathered.push(valueAt(value, scopeAt(run, [...around, loop], item)))
    } catch (error) {
      const reason = `item ${index} gave nothing: ${messageOf(error)}`
      recordEnd(run, loop, path, { ended: 'failed', reason })
      return 'failed'
    }
  }
  const fields = keepResult(run, loop.id, path, { data: gathered, text: textOf(gathered) })
  recordEnd(run, loop, path, { ended: 'done', ...fields })
  return 'done'
}

function gatheredNothing(lacking: readonly Lacking[]) {
  const reason = `held back: it waited for ${inWords(lacking.map(({ id }) => id))}`
  return { ended: 'skipped', reason } as const
}

function stepsOf({ plan }: RunUnderWay, ids: readonly string[]): PlannedStep[] {
  return ids.flatMap((id) => plan.steps.get(id) ?? [])
}

/**
 * The steps that tell what became of a loop. One that holds other loops alone is told by theirs: a
 * run in which it failed would else seem to be done.
 */
function toldOf(run: RunUnderWay, inside: readonly string[]): PlannedStep[] {
  const steps = stepsOf(run, inside)
  if (steps.length > 0) return steps
  return inside.flatMap((id) => toldOf(run, run.plan.loops.get(id)?.inside ?? []))
}
