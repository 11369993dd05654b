import { badInput } from '#packages/contracts'
import { code } from '../bound.ts'
import { attachOf, isFolder } from '../picks/paths.ts'
import { projectOf } from '../projects/projects.ts'
import type { CodeSession, TurnGiven } from '../types.ts'
import { markRun, startRun } from './own-run.ts'
import { queueTurn } from './queue-turn.ts'
import { readyHelper } from './ready-helper.ts'
import { cloudWordsOnly, PHONE_SAYS } from './refusals.ts'
import { isActive, put, recOf } from './rows.ts'
import { sayTo } from './say-to.ts'
import { withGiven } from './settings.ts'
import { workingLine } from './task.ts'
import { write } from './thread.ts'

/** A new turn of an ended session; words for one that became active meanwhile reach that turn. */
export async function carryOn(
  { id }: Pick<CodeSession, 'id'>,
  text: string,
  given: TurnGiven = {},
): Promise<CodeSession> {
  const words = text.trim()
  if (!words) throw badInput('Say what it should do next.')
  const before = recOf(id)
  if (isActive(before)) {
    throw badInput('It is still on this. Your words reach it after the step it is on.')
  }
  checkPlace(before)
  await readyHelper(before.helper)

  const session = recOf(id)
  if (isActive(session)) {
    await sayTo(session, words, given)
    return recOf(id)
  }
  checkPlace(session)
  const inCloud = session.place === 'cloud'
  if (given.web && (inCloud || session.cloud)) throw badInput(PHONE_SAYS.cloud)
  const attached = attachOf(given.files ?? [])
  if (inCloud && !session.pull) cloudWordsOnly(attached)

  code().sessions.batch(() => {
    const settled = withGiven(session, given)
    const next = takeUp(settled, given.run?.id ?? startRun(settled, words, given))
    if (given.run) markRun(given.run, next)
    write.user(next, next.turns, words, attached)
    queueTurn(next)
  })
  return recOf(id)
}

/** An ended session at work again, in its next turn. */
export function takeUp(session: CodeSession, run: string): CodeSession {
  const next = put({
    ...session,
    run,
    state: 'working',
    turns: session.turns + 1,
    error: undefined,
    stopping: undefined,
    endedAt: undefined,
  })
  code().e.tasks.update(next.task, {
    state: 'working',
    now: workingLine(next),
    ended: undefined,
    interrupted: undefined,
    summary: undefined,
  })
  return next
}

/** The next turn brings a cloud session here. */
export function pullHere({ id }: Pick<CodeSession, 'id'>): void {
  const session = recOf(id)
  if (session.place !== 'cloud' || !session.cloud) throw badInput('It isn’t in Claude’s cloud.')
  if (isActive(session)) {
    throw badInput('It is still on its way. Pull it here once it is in Claude’s cloud.')
  }
  if (!session.pull) put({ ...session, pull: true })
}

/** Throws when there is nowhere left to work. */
function checkPlace({ project, worktree }: CodeSession) {
  projectOf(project)
  if (worktree && (worktree.gone || !isFolder(worktree.folder))) {
    throw badInput(
      `Its worktree is gone (the branch ${worktree.branch} went), so it can’t carry on. Start a new session instead.`,
    )
  }
}
