import { type FunctionContext, present, problemOf } from '#packages/contracts'
import { outsideAccounts } from '#packages/functions'
import type { Worker } from '#packages/models'
import type { SpaceAutomation } from '#packages/spaces'
import { makeId } from '#packages/store'
import { makeAutomation, withSession } from '../automations/make.ts'
import { findRecord } from '../automations/records.ts'
import { spaceName } from '../automations/source-title.ts'
import { spaces } from '../bound.ts'
import { threadOpen } from '../places.ts'
import { hearingTurn, lastTurns, type TurnWords } from './at-work.ts'
import { takeTurn } from './take-turn.ts'

export interface SetUp {
  task: string
  session: string
  open: string
  /** The automation’s name. */
  name: string
  /** The want went to the turn that works on it already. */
  steered?: true
}

/** Has the agent write a new automation, or with `name` change one. Answers once it has begun. */
export async function startSetUp(
  ctx: Pick<FunctionContext, 'run'>,
  space: string,
  want: string,
  worker: Worker,
  { name, files = [] }: { name?: string; files?: string[] } = {},
): Promise<SetUp> {
  const steered = name === undefined ? undefined : steerSetUp(findRecord(space, name), want, files)
  if (steered) return steered
  const record =
    name === undefined ? makeAutomation(space, { want }) : withSession(findRecord(space, name))
  const title =
    name === undefined
      ? `Setting up: ${want.slice(0, 80)}`
      : `Changing “${record.title}”: ${want.slice(0, 70)}`
  return begin(record, worker, { title, run: ctx.run.id, words: present({ text: want, files }) })
}

/** Tells the turn that works on the automation; undefined when there is none that listens. */
export function steerSetUp(
  { id, space, name }: SpaceAutomation,
  want: string,
  files: string[] = [],
): SetUp | undefined {
  const turn = hearingTurn(id)
  if (!turn?.steering.steer(want, files)) return undefined
  const { task, session } = turn
  return { task, session, open: threadOpen(space, name), name, steered: true }
}

/** Begins a turn on an open run, and doesn’t wait for it. */
export function begin(
  record: SpaceAutomation,
  worker: Worker,
  { title, run, words }: { title: string; run: string; words: TurnWords },
): SetUp {
  const { e, closed } = spaces()
  const { id, space, name, session = '' } = record
  const open = threadOpen(space, name)
  const { id: task } = e.tasks.add({
    id: makeId('t'),
    app: 'spaces',
    title,
    now: 'Starting',
    for: spaceName(space),
    open,
  })
  lastTurns().set(session, { id, worker })
  outsideAccounts(() => takeTurn(record, { task, run, worker, words })).catch((error) => {
    const on = words.origin === 'wake' ? ' on a wake' : ''
    if (!closed.aborted) e.log(`spaces.automation: the agent failed${on}`, problemOf(error))
  })
  return { task, session, open, name }
}
