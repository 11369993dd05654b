import { perEngine } from '#packages/engine'
import type { SpaceAutomation } from '#packages/spaces'
import { dueAt } from '#packages/workflow'
import { spaces } from '../bound.ts'
import { JOB } from '../shared.ts'
import type { TickState } from '../types.ts'
import { clockOf } from './clock.ts'
import { sourcesOf } from './source-kinds.ts'

/** How long after its time a run may start at most. */
const TICK = 15_000

type Named = Pick<SpaceAutomation, 'id'>

/**
 * When each source of an armed automation was last looked at. Another record than before means that
 * it was armed anew meanwhile.
 */
const looks = perEngine(() => new Map<string, Map<string, number>>())

/** Has it start on its own, where its record lets it. */
export function arm(record: SpaceAutomation): void {
  const { trigger, paused, approved, trashed } = record
  const starts = trigger?.every || sourcesOf(trigger).length > 0
  if (!starts || paused || approved === null || trashed) {
    disarm(record)
    return
  }
  // One that is armed already goes on from what it has seen, across restarts too.
  if (isArmed(record)) return
  const { e, state } = spaces()
  looks().delete(record.id)
  state.set(memoryKey(record), undefined)
  const payload = { automation: record.id }
  e.jobs.add({ id: jobId(record), app: 'spaces', kind: JOB, payload, every: TICK })
}

export function disarm(record: Named): void {
  looks().delete(record.id)
  spaces().e.jobs.cancel(jobId(record))
}

export function isArmed(record: Named): boolean {
  const job = spaces().e.jobs.get(jobId(record))
  return job?.state === 'due' || job?.state === 'running'
}

/** When an armed automation next looks, or its clock is due. */
export function nextStart(record: SpaceAutomation): number | undefined {
  const { e } = spaces()
  const { every } = record.trigger ?? {}
  const clock = every === undefined ? undefined : clockOf(every)
  // Before its first look nothing is remembered yet.
  return clock ? dueAt(clock, memoryOf(record).next, e.store.now()) : e.jobs.get(jobId(record))?.at
}

export function looksOf({ id }: Named): Map<string, number> {
  const its = looks().get(id) ?? new Map<string, number>()
  looks().set(id, its)
  return its
}

export function memoryOf(record: Named): TickState {
  return spaces().state.get<TickState>(memoryKey(record), { seen: {} })
}

export function remember(record: Named, memory: TickState): void {
  spaces().state.set(memoryKey(record), memory)
}

/** One that went for good leaves nothing to write with all else that Spaces remembers. */
export function forgetSeen(record: Named): void {
  spaces().state.del(memoryKey(record))
}

function memoryKey({ id }: Named) {
  return `trigger:${id}`
}

function jobId({ id }: Named) {
  return `${JOB}:${id}`
}
