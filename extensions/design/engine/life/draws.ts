import {
  type FunctionContext,
  type Job,
  present,
  pressed,
  problemOf,
  TessaryError,
} from '#packages/contracts'
import { design } from '../store/design.ts'
import { needFolder } from '../store/folders.ts'
import { needReact, projectOf } from '../store/references.ts'
import type { DrawFailure, DrawOrder } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'
import { type DrawCard, drawOrder, needDesign } from './draw-order.ts'
import { type Carriers, startDrawing, stopDrawingOf } from './drawing.ts'
import { oneLine } from './one-line.ts'
import { sendComments, settleComments } from './sent-comments.ts'
import { undoQuit } from './undo-quit.ts'

/*
 * A draw runs inside the call that asked for it, or as a job when a person pressed, so that their
 * press answers at once. Its run is stopped like any other, and the drawer hears of it.
 */

const KIND = 'design.draw'

/** Carries a draw order out for a function: as a job for a person’s press. */
export async function startDraw(order: DrawOrder, ctx: FunctionContext): Promise<DrawCard> {
  const { e } = design()
  const project = mayDraw(order.project)
  const run = ctx.run.id
  if (!pressed(ctx.caller)) {
    begin(project, order, { run })
    return drawToEnd(order, project.id, run)
  }
  const { id, name } = project
  const { id: job } = e.jobs.add({ app: 'design', kind: KIND, payload: order, run })
  begin(project, order, { run, job })
  // Not within this call: the draw may end before the call has said that a job goes on with it.
  e.after(0, 'design: starting a draw', e.jobs.tick)
  return {
    summary: `${name}: ${oneLine(order.ask.request, 80)}`,
    made: [],
    job,
    open: `#/design/${id}`,
    data: { project: id },
  }
}

/** Handles jobs of the kind `design.draw`. One that a restart cut is undone, not drawn again. */
export async function drawJob(payload: unknown, { run = '' }: Job): Promise<void> {
  const order = payload as DrawOrder
  const { e } = design()
  const state = e.runs.get(run)?.state
  if (state !== 'working' && state !== 'waiting') {
    const project = projectOf(order.project)
    if (project?.drawing?.run !== run) return
    if (state === 'interrupted') undoQuit(project)
    stopDrawingOf(project.id, run)
    settleComments(order)
    return
  }

  try {
    const project = needDesign(order.project)
    if (project.drawing?.run !== run) {
      refuseSecond(project)
      begin(project, order, { run })
    }
    const { made } = await drawToEnd(order, project.id, run)
    for (const thing of made) e.runs.made(run, thing)
    e.runs.end(run, 'worked')
  } catch (error) {
    e.runs.end(run, 'failed', { error: problemOf(error) })
  } finally {
    e.events.emit({ kind: 'signals' })
  }
}

/**
 * The design as it is now. Throws when it has no screens or is being drawn already: ask before
 * writing anything into it, and again after every wait.
 */
export function mayDraw(id: string): DesignProject {
  const project = needDesign(id)
  needReact(project)
  needFolder(project)
  refuseSecond(project)
  return project
}

function refuseSecond({ name, drawing }: DesignProject) {
  if (!drawing) return
  const what = drawing.what.toLowerCase()
  throw new TessaryError(`${name} is being drawn already: ${what}. Ask again once it’s ready.`, {
    status: 409,
  })
}

function begin(project: DesignProject, order: DrawOrder, carriers: Carriers) {
  startDrawing(project, order.ask, order.words, carriers)
  sendComments(order)
}

/** Draws, and leaves no mark behind. A stopped draw is no failure of the design. */
async function drawToEnd(order: DrawOrder, project: string, run: string): Promise<DrawCard> {
  let card: DrawCard | undefined
  try {
    card = await drawOrder(order, run)
    return card
  } catch (error) {
    const isStopped = design().e.runs.isStopped(run)
    stopDrawingOf(project, run, isStopped ? undefined : failureOf(error, order))
    throw error
  } finally {
    stopDrawingOf(project, run)
    settleComments(order, card?.data)
  }
}

export function stopRun(run: string): void {
  design().e.runs.stop(run)
}

export function failureOf(error: unknown, { by, ask }: DrawOrder): DrawFailure {
  const { line, detail, fix } = problemOf(error)
  return present({
    line,
    quote: detail?.slice(0, 600),
    say: fix,
    fix: fixOf(line, by),
    at: design().e.store.now(),
    request: ask.request,
    scope: ask.scope,
    add: ask.add,
  })
}

function fixOf(line: string, by: DrawOrder['by']): DrawFailure['fix'] {
  if (/monthly spending|spending limit/i.test(line))
    return { label: 'Open Spending', act: 'settings' }
  return by === 'builtin'
    ? { label: 'Ask again', act: 'retry' }
    : { label: 'Draw it with Built-in', act: 'builtin' }
}
