import { z } from 'zod'
import { byInput, type FunctionContext, present } from '#packages/contracts'
import { asTarget } from '#packages/parts/src/design/devices.ts'
import { targetInput, targetsInput } from '../folder/targets.ts'
import type { DrawCard } from '../life/draw-order.ts'
import { mayDraw, startDraw } from '../life/draws.ts'
import { scopeOf } from '../press/scope-of.ts'
import type { DrawAsk, DrawOrder } from '../types/drawing.ts'
import { workFor } from '../who/worker-for.ts'
import { attachTo } from './attach-to.ts'
import { drawnByInput, modelInput, themeInput, whoInput } from './inputs.ts'
import { targetsSaid } from './targets-said.ts'

const SHARED = {
  target: z.string().min(1).describe('what may change'),
  theme: themeInput,
  on: targetInput().optional().describe('the target on screen'),
  attached: z.array(z.string().min(1)).optional().describe('paths of files that go with it'),
  by: byInput,
  model: modelInput,
  who: whoInput,
}

export const CHANGE_INPUT = z.object({
  ...SHARED,
  request: z.string().trim().min(1),
  add_targets: targetsInput().optional().describe('targets to add: every screen is drawn for them'),
  drawn_by: drawnByInput,
})

export const OPTIONS_INPUT = z.object({
  ...SHARED,
  request: z.string().optional(),
  count: z.int().min(2).max(4).default(3),
})

type Input = z.output<typeof CHANGE_INPUT>

/** Has one part of a design changed, or all of it. */
export function orderChange(input: Input, ctx: FunctionContext): Promise<DrawCard> {
  return orderDraw(input, ctx, { op: 'request' })
}

/** Has several answers to one request drawn, to pick from. */
export function orderOptions(
  { count, request, ...input }: z.output<typeof OPTIONS_INPUT>,
  ctx: FunctionContext,
): Promise<DrawCard> {
  const words = request?.trim() || 'Another way to do this'
  return orderDraw({ ...input, request: words }, ctx, { op: 'options', n: count })
}

async function orderDraw(
  input: Omit<Input, 'add_targets'> & Partial<Input>,
  ctx: FunctionContext,
  more: Pick<DrawOrder, 'op' | 'n'>,
): Promise<DrawCard> {
  const { project, scope } = scopeOf(input.target, input.theme)
  mayDraw(project)
  const { w: _, ...who } = await workFor(input, ctx, more.n)
  const attached = attachTo(mayDraw(project), input.attached, ctx)
  const add = targetsSaid(input.add_targets)
  const ask = present<DrawAsk>({
    scope,
    request: input.request,
    on: asTarget(input.on),
    ...(add.length > 0 && { add }),
    ...(attached.length > 0 && { attached }),
  })
  return startDraw({ ...more, ...who, project, ask }, ctx)
}
