import {
  badInput,
  type FunctionContext,
  type FunctionResult,
  TessaryError,
} from '#packages/contracts'
import { type TargetId, targetFromWords } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { makeDesign } from '../life/layout.ts'
import { design } from '../store/design.ts'
import { dirOf, needFolder } from '../store/folders.ts'
import { projectOf } from '../store/references.ts'
import { thingOfProject } from '../store/things.ts'
import { isVectorModel } from '../who/vector-models.ts'
import { workFor } from '../who/worker-for.ts'
import { designFor } from './design-for.ts'
import { notDrawnYet, startTask, titleOf } from './start-task.ts'
import { svgTask } from './svg-task.ts'
import { targetsSaid } from './targets-said.ts'
import { saysSvg, type TaskAsk } from './task-input.ts'

/** Has screens or SVGs drawn, while whoever asked goes on. */
export async function drawTask(input: TaskAsk, ctx: FunctionContext): Promise<FunctionResult> {
  const { goal, variations } = input
  const existing = input.project ? projectOf(input.project) : undefined
  if (existing) needFolder(existing)
  const isSvg = existing ? existing.kind === 'svg' : saysSvg(input)
  if (isSvg) return svgTask(existing, input, ctx)
  if (existing && input.kind === 'svg') {
    const line = `${existing.name} is a design of screens, not an SVG design.`
    const fix = 'Leave the design out to make a new SVG design.'
    throw new TessaryError(line, { fix, status: 409 })
  }
  if (existing) notDrawnYet(existing)

  const { w, ...who } = await workFor(input, ctx, variations)
  refuseVector(w.model)
  const askedTargets = targetsSaid(input.targets, input.target)
  const project = designFor(existing, input, who, ctx, (fields) => {
    return makeDesign({
      ...fields,
      targets: askedTargets.length > 0 ? askedTargets : targetsFor(goal),
    })
  })
  const { targets } = readDesign(dirOf(project))
  const add = askedTargets.filter((target) => !targets.includes(target))
  const scope = { kind: 'project' } as const
  const ask = { scope, request: goal, ...(add.length > 0 && { add }) }
  const op = variations ? ({ op: 'options', n: variations } as const) : ({ op: 'request' } as const)
  const task = startTask(ctx, project, { ...op, ...who, project: project.id, ask }, w)

  const title = `“${titleOf(goal)}” in ${project.name}`
  const { id } = thingOfProject(project)
  return {
    summary: variations
      ? `Design is drawing ${variations} variations of ${title}, one design to pick from, drawn by ${who.words}`
      : `Design is working on ${title}, drawn by ${who.words}`,
    task,
    open: `#/design/${project.id}`,
    made: [],
    data: { project: project.id, thing: id, by: who.words },
  }
}

function targetsFor(goal: string): TargetId[] {
  return targetFromWords(goal) ?? ['desktop']
}

function refuseVector(id: string) {
  const model = design().e.models.library.resolve(id)
  if (!model || !isVectorModel(model)) return
  throw badInput(`${model.name} draws SVG designs only: it hands back an SVG, not a screen.`, {
    fix: 'Pick SVG in what you are making, or pick another to draw it.',
  })
}
