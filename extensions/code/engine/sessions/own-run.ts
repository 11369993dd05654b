import { type Origin, present, type RunHandle } from '#packages/contracts'
import { runHandle } from '#packages/functions'
import { helperName, modelsOf } from '../assistants/models.ts'
import { code } from '../bound.ts'
import { sessionThing } from '../things.ts'
import { titleOf } from '../title.ts'
import type { CodeSession, TurnGiven } from '../types.ts'

/** Says on a run that it is a session’s work, and who does it. */
export function markRun(run: RunHandle, session: CodeSession): void {
  const { helper, model } = session
  run.made(sessionThing(session))
  run.plan()
  const name = modelsOf(helper).find(({ id }) => id === model)?.name ?? model
  run.provider(helperName(helper), { id: `${helper}/${model}`, name, logo: helper })
}

/**
 * Each time that a session is taken up it is a run of its own, which counts on its own day. Whoever
 * still waits for work that a restart cut off is told of this one’s end.
 */
export function startRun(session: CodeSession, words: string, { web }: TurnGiven = {}): string {
  const { e } = code()
  const origin: Origin = web ? 'device' : web === null ? 'button' : 'app'
  const run = e.runs.start(
    present({
      app: 'code',
      function: 'code.change',
      origin,
      what: titleOf(words),
      device: web ?? undefined,
    }),
  )
  markRun(runHandle(run.id, e), session)
  const { job } = e.runs.get(session.run) ?? {}
  if (job?.end?.state === 'interrupted') {
    e.background.adopt(run, job.owner, e.registry.get(run.function), job.card)
  }
  return run.id
}
