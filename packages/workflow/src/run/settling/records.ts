import { present, type ThingRef } from '#packages/contracts'
import type { NodeRun, TraceLine } from '../types.ts'

export type Records = ReturnType<typeof records>

/** What a run tells of its steps and its eaches, in the order they ended. */
export function records(now: () => number, trace: (line: TraceLine) => void) {
  const nodes: NodeRun[] = []
  const things = new Map<string, ThingRef>()
  let cost = 0

  return {
    nodes,
    add(run: NodeRun): void {
      const record = present(run)
      nodes.push(record)
      cost += record.cost
      for (const thing of record.made ?? []) if (!things.has(thing.id)) things.set(thing.id, thing)
      trace({ at: now(), event: 'node_ended', run: record })
    },
    /** Each thing once. */
    made: () => [...things.values()],
    /** Dollars; steps under way aren’t in it yet. */
    cost: () => cost,
  }
}
