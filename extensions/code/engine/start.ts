import { z } from 'zod'
import { messageOf } from '#packages/contracts'
import { detected, forgetHelpers } from './assistants/detection.ts'
import { setups } from './assistants/shown.ts'
import { code } from './bound.ts'
import { forgetImports } from './hand-over/imports.ts'
import { take } from './hand-over/take.ts'
import { followWork } from './projects/follow-work.ts'
import { removeProject } from './projects/remove-project.ts'
import { recover } from './sessions/recover.ts'
import { removeSession } from './sessions/remove-session.ts'
import { norm } from './sessions/rows.ts'
import { stopAll, stopSession } from './sessions/stop-session.ts'
import { work } from './sessions/work.ts'
import { forgetShell } from './shell/shell-env.ts'
import { isProjectThing, plainId, projectListed } from './things.ts'
import { thingText } from './view/thing-text.ts'
import { sweepWorktrees } from './worktrees/sweep-worktrees.ts'

/** What comes with a thing that is handed over. */
const TAKE = z.object({ project: z.string().optional(), request: z.string().optional() }).catch({})

export async function start() {
  const { e, projects } = code()
  setups()
  e.jobs.handle('code.change', (payload) => work(payload as { session: string }), {
    alongside: true,
  })
  e.tasks.onStop('code', ({ id }) => stopTask(id))
  e.things.onUse('code', (thing, body) => take(thing, TAKE.parse(body)))
  e.spaces.onRead('code', thingText)
  e.things.onDelete('code', ({ id }) => removeThing(id))
  followWork()
  const live = projects.all().filter(({ gone }) => !gone)
  e.things.addAll(live.map(projectListed))
  // Before a project may be removed, a worktree looked over or a job run.
  await recover()
  // These may take long, and the door opens only after every app’s start.
  e.after(0, 'code: looking for the helpers', () => detected())
  e.after(0, 'code: tidying up', tidyUp)
}

/** No helper works on unseen once the engine closes. */
export function stop() {
  stopAll()
}

/** In development: forgets every session and project. */
export async function reset() {
  const { e, projects, sessions } = code()
  stopAll()
  forgetHelpers()
  forgetShell()
  forgetImports()
  for (const { id } of sessions.all()) e.sessions.clear(id)
  sessions.clear()
  projects.clear()
}

async function stopTask(task: string) {
  const active = code().sessions.all("state in ('working', 'waiting')").map(norm)
  const session = active.find((one) => one.task === task)
  if (session) await stopSession(session)
}

async function removeThing(id: string) {
  return isProjectThing(id) ? removeProject(plainId(id)) : removeSession(plainId(id))
}

/** Removes the projects that were taken out, and looks over the runs’ worktrees. */
async function tidyUp() {
  const { e, projects } = code()
  for (const { id } of projects.all().filter(({ gone }) => gone)) {
    try {
      await removeProject(id)
    } catch (error) {
      e.log(`code: removing the project ${id} failed`, messageOf(error))
    }
  }
  await sweepWorktrees()
}
