import { badInput, type Origin, present, problemOf, type Wake } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { outsideAccounts } from '#packages/functions'
import type { Worker } from '#packages/models'
import { makeId } from '#packages/store'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'
import { AUTOMATION } from '../acting/execute.ts'
import { automationLink } from '../acting/outlets.ts'
import { makeAutomation, withSession } from '../records/make.ts'
import { findRecord, isThere } from '../records/records.ts'
import { THING } from './end-work.ts'
import { takeTurn } from './take-turn.ts'
import { makerTurns, type TurnWords } from './working.ts'

const MAKER = { app: 'inbox', role: 'maker' }

export interface StartedTurn {
  task: string
  id: string
  /** Where the automation opens. */
  open: string
  /** The words went into a turn that works already. */
  steered?: true
}

/** The last turn of each maker’s session: the work that it handed on may come back to it. */
const lastTurns = perEngine(() => new Map<string, { id: string; worker: Worker }>())

/**
 * Has the maker write a new automation, or change the one of this id, and doesn’t wait for it. A
 * turn that works on it already hears the words instead. Throws 400, 402 and 404.
 */
export async function startTurn(
  text: string,
  { id: named, worker: given, run }: { id?: string; worker?: Worker; run?: string } = {},
): Promise<StartedTurn> {
  const words = text.trim()
  // Agents know it as the thing that was made for them.
  const id = named?.replace(THING, '')
  if (!words) throw badInput('Say what should happen, in your words.')
  if (id !== undefined) findRecord(id)
  const worker = given ?? (await inbox().e.models.who.settle(MAKER))
  const steered = id !== undefined && steer(id, words)
  if (steered) return steered

  const automation = withSession(id === undefined ? makeAutomation(words) : findRecord(id))
  const title =
    id === undefined
      ? `Making an automation: ${words.slice(0, 80)}`
      : `Changing “${automation.title}”: ${words.slice(0, 70)}`
  return begin(automation, worker, { text: words }, { title, run, origin: 'button' })
}

/** The end of a job that the maker started. False when its automation is gone. */
export function wakeMaker({ owner, job, head, text }: Wake): boolean {
  const last = lastTurns().get(owner.session ?? '')
  if (!last || !isThere(last.id)) return false
  if (hearingTurn(last.id)?.steering.wake(text, head)) return true
  const words = { text, shown: head, origin: 'wake' }
  begin(findRecord(last.id), last.worker, words, {
    title: head.slice(0, 80),
    origin: 'wake',
    what: head,
    input: { job },
  })
  return true
}

/** Ends the turn that this task stands for. */
export function stopMaker(task: string) {
  for (const turn of makerTurns().values()) if (turn.task === task) inbox().e.runs.stop(turn.run)
}

function steer(id: string, words: string): StartedTurn | undefined {
  const turn = hearingTurn(id)
  if (!turn?.steering.steer(words)) return undefined
  return { task: turn.task, id, open: automationLink(id), steered: true }
}

/** A turn that was stopped takes a moment to end, and answers nothing that it is told then. */
function hearingTurn(id: string) {
  const turn = makerTurns().get(id)
  return turn && !inbox().e.runs.isStopped(turn.run) ? turn : undefined
}

interface Beginning {
  title: string
  origin: Origin
  /** The run of whoever asked for the turn. */
  run?: string | undefined
  what?: string
  input?: unknown
}

function begin(
  automation: InboxAutomation,
  worker: Worker,
  words: TurnWords,
  { title, run: given, origin, what = title, input }: Beginning,
): StartedTurn {
  const { e, closed } = inbox()
  const { id, session = '' } = automation
  const open = automationLink(id)
  const { id: task } = e.tasks.add({ id: makeId('t'), app: 'inbox', title, now: 'Starting', open })
  const run =
    given ?? e.runs.start(present({ app: 'inbox', function: AUTOMATION, origin, what, input })).id
  lastTurns().set(session, { id, worker })
  outsideAccounts(() => takeTurn(id, { task, run, worker, words })).catch((error) => {
    const line = words.shown ? 'inbox: the maker failed on a wake' : 'inbox: the maker failed'
    if (!closed.aborted) e.log(line, problemOf(error))
  })
  return { task, id, open }
}
