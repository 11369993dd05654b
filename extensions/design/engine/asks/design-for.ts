import { type FunctionContext, present } from '#packages/contracts'
import { placedAbout, setAbout } from '../about/about.ts'
import { needDesign } from '../life/draw-order.ts'
import { nameFrom } from '../store/names.ts'
import type { DesignProject } from '../types/project.ts'
import type { NewDesign } from '../types/store.ts'
import type { WhoDraws } from '../types/who.ts'
import { madeFor } from './made-for.ts'
import { cleanSubject } from './new-design.ts'
import { notDrawnYet } from './start-task.ts'
import type { TaskAsk } from './task-input.ts'

/** The design that a task draws, with what was said about it: the one found, else a new one. */
export function designFor(
  existing: DesignProject | undefined,
  input: TaskAsk,
  { by, model }: Pick<WhoDraws, 'by' | 'model'>,
  ctx: FunctionContext,
  make: (fields: NewDesign) => DesignProject,
): DesignProject {
  const { about, refs } = placedAbout(input.about, input.refs, ctx.pathFor)
  if (existing) {
    const project = needDesign(existing.id)
    notDrawnYet(project)
    return about || refs ? setAbout(project, present({ about, add: refs })) : project
  }
  return make(
    present({
      name: nameFrom(input.goal),
      madeFor: madeFor(ctx),
      drawnBy: by,
      model: by === 'builtin' ? model : undefined,
      ...cleanSubject({ about, refs }),
    }),
  )
}
