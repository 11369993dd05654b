import { isRecord } from '#packages/contracts'
import { inTurn } from '#packages/programs'
import { dueAt, nextAt } from '#packages/workflow'
import { lab } from '../../state/lab.ts'
import type { LabAutomation } from '../../types/automations.ts'
import { AUTOMATION } from '../own-run.ts'
import { clockOf, clockWords } from '../records/clock-words.ts'
import { isOn } from '../records/gate.ts'
import { automationWith, hasAutomations } from '../records/records.ts'
import { act } from './act.ts'

const MINUTE_MS = 60_000

/** Has its clock start it, where it has one and is on. */
export function arm(record: LabAutomation) {
  const { id, trigger, paused, approved, trashed } = record
  const clock = trigger?.every ? clockOf(trigger.every) : undefined
  if (!clock || paused || approved === null || trashed !== undefined) {
    disarm(record)
    return
  }
  const { e, h, now } = lab()
  const job = e.jobs.get(jobId(id))
  if (job?.state === 'due' || job?.state === 'running') return
  h.state.set(nextKey(id), nextAt(clock, now()))
  e.jobs.add({
    id: jobId(id),
    app: 'lab',
    kind: AUTOMATION,
    payload: { automation: id },
    every: MINUTE_MS,
    at: now() + MINUTE_MS,
  })
}

export function disarm({ id }: Pick<LabAutomation, 'id'>) {
  const { e, h } = lab()
  e.jobs.cancel(jobId(id))
  // Each write writes all that the Lab remembers.
  if (nextOf(id) !== undefined) h.state.del(nextKey(id))
}

/** The handler of the clocks’ jobs. */
export async function onTick(payload: unknown): Promise<void> {
  if (isRecord(payload)) await tick(String(payload.automation))
}

/** Acts when the clock is due; one that was missed several times acts once. */
export async function tick(id: string): Promise<void> {
  const { h, now } = lab()
  const record = automationWith(id)
  // All of them went, with their disk maybe: the clock goes on when they are back.
  if (!record && !hasAutomations()) return
  const every = record?.trigger?.every
  const clock = every === undefined ? undefined : clockOf(every)
  if (!record || !clock || !isOn(record)) {
    // What its maker is writing counts once that has ended: it may leave the program as it was.
    if (!record || record.paused || !inTurn(id)) disarm({ id })
    return
  }
  const next = nextOf(id)
  const due = dueAt(clock, next, now())
  const isDue = next !== undefined && now() >= due
  const after = isDue ? nextAt(clock, now()) : due
  // Before it acts: one that is cut off isn’t done again.
  if (after !== next) h.state.set(nextKey(id), after)
  if (isDue)
    await act(id, (current) =>
      current.trigger?.every === every ? { on: clockStart(every) } : undefined,
    )
}

/** "by the clock, 09:00" */
function clockStart(every = ''): string {
  return `by the clock, ${clockWords(every).replace(/^(?:Each day|Weekdays) at /, '')}`
}

function nextOf(id: string): number | undefined {
  return lab().h.state.get<number | undefined>(nextKey(id), undefined)
}

function nextKey(id: string) {
  return `automation-next:${id}`
}

function jobId(id: string) {
  return `${AUTOMATION}:${id}`
}
