import {
  type FunctionContext,
  type FunctionResult,
  present,
  TessaryError,
} from '#packages/contracts'
import type { Worker } from '#packages/models'
import { design } from '../store/design.ts'
import { thingOfProject } from '../store/things.ts'
import { makeSvgDesign } from '../svg/layout.ts'
import type { SvgAsked } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'
import { drawsSvg, isVectorModel } from '../who/vector-models.ts'
import { workFor } from '../who/worker-for.ts'
import { designFor } from './design-for.ts'
import { notDrawnYet, startTask, titleOf } from './start-task.ts'
import { svgCount, type TaskAsk } from './task-input.ts'

/** Has variations of an SVG design drawn, of a new one when none is found. */
export async function svgTask(
  existing: DesignProject | undefined,
  input: TaskAsk,
  ctx: FunctionContext,
): Promise<FunctionResult> {
  if (existing) notDrawnYet(existing)
  const n = svgCount(input)
  const { w, ...who } = await workFor(input, ctx, n)
  refuseWordsOnly(w)

  const project = designFor(existing, input, who, ctx, makeSvgDesign)
  const { goal, from, as, again } = input
  const ask = { scope: { kind: 'project' }, request: goal } as const
  const svg = present<SvgAsked>({ from, as, again })
  const task = startTask(ctx, project, { op: 'svg', ...who, project: project.id, ask, n, svg }, w)

  const title = `“${titleOf(goal)}”`
  const drawings = n === 1 ? 'an SVG' : `${n} SVGs at once, each its own idea,`
  const what = again ? `one again for ${title}` : `${drawings} for ${title}`
  return {
    summary: `Design is drawing ${what} in ${project.name}, drawn by ${who.words}`,
    task,
    open: `#/design/${project.id}`,
    made: [],
    data: {
      project: project.id,
      thing: thingOfProject(project).id,
      by: who.words,
      kind: 'svg',
      variations: n,
    },
  }
}

function refuseWordsOnly({ kind, model: id, name }: Worker) {
  const model = kind === 'helper' ? undefined : design().e.models.library.resolve(id)
  if (isVectorModel(model ?? undefined) || drawsSvg(model ?? undefined)) return
  throw new TessaryError(`${name} can’t draw an SVG: it writes words only.`, {
    fix: 'Pick one For SVG, or Claude Code on your plan.',
    status: 409,
  })
}
