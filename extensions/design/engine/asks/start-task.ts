import { type FunctionContext, present, TessaryError, upperFirst } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { makeId } from '#packages/store'
import { oneLine } from '../life/one-line.ts'
import { design } from '../store/design.ts'
import { runTask } from '../task/run-task.ts'
import type { DrawOrder } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'

/** Refuses a second draw: ask before writing anything, and again after every wait. */
export function notDrawnYet({ id, name }: DesignProject) {
  if (!design().projects.get(id)?.drawing) return
  const line = `${name} is being drawn already. Ask again once it’s ready.`
  throw new TessaryError(line, { status: 409 })
}

/** Starts a draw that goes on after its call. Answers the task that shows it. */
export function startTask(
  ctx: FunctionContext,
  project: DesignProject,
  op: DrawOrder,
  worker: Worker,
): string {
  const { e } = design()
  const title = titleOf(op.ask.request)
  const task = ctx.tasks.add(
    present({
      id: makeId('t'),
      app: 'design',
      title: upperFirst(title),
      for: e.hooks.describe?.(ctx.caller),
      now: 'Starting',
      open: `#/design/${project.id}`,
      run: ctx.run.id,
    }),
  )
  runTask(ctx, { task, project, op, worker }).catch((error) => {
    e.log('design.task: the task failed', error)
  })
  return task.id
}

const MOST_TITLE = 60

/** A goal in one line; of a long one the first words. */
export function titleOf(goal: string): string {
  const line = oneLine(goal, goal.length)
  if (line.length <= MOST_TITLE) return line
  return `${oneLine(line, MOST_TITLE - 2).replace(/ \S*$/, '')}…`
}
