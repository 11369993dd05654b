import { z } from 'zod'
import { byInput } from '#packages/contracts'
import { targetInput, targetsInput } from '../folder/targets.ts'
import { FIRST_COUNT } from '../svg/asks.ts'
import { countIn } from '../svg/count-in.ts'
import { aboutInput, modelInput, refsInput } from './inputs.ts'

export const TASK_INPUT = z.object({
  goal: z.string().trim().min(1).describe('what to make, in the person’s words'),
  project: z.string().optional().describe('a design that is there; a new one without it'),
  target: targetInput().optional(),
  targets: targetsInput()
    .optional()
    .describe('of a new design; one that is there gets those that it lacks'),
  about: aboutInput.optional(),
  refs: refsInput.optional().describe('references to add'),
  variations: z.int().min(2).max(4).optional().describe('so many options of screens to pick from'),
  kind: z
    .enum(['react', 'svg'])
    .optional()
    .describe(
      'svg: a drawing as vectors (a mark, a logo, an icon), its variations each an SVG file; no screens',
    ),
  count: z.int().min(1).max(12).optional().describe('svg: how many at once, each its own idea'),
  from: z.string().optional().describe('svg: the variation to start from, by file or name'),
  as: z
    .enum(['words', 'variations', 'change', 'more'])
    .optional()
    .describe('svg: variations of from, a change of it in words, or more of the last ask'),
  again: z
    .object({ ask: z.string(), candidate: z.string() })
    .optional()
    .describe('svg: one that didn’t come, to draw again'),
  by: byInput,
  model: modelInput,
})

export type TaskAsk = z.output<typeof TASK_INPUT>

/** How many drawings it asks for, as far as the input tells. */
export function drawingsIn(input: TaskAsk): number {
  return saysSvg(input) ? svgCount(input) : (input.variations ?? 1)
}

/** Whether it can only mean an SVG design. */
export function saysSvg({ kind, count, from, again }: TaskAsk): boolean {
  return kind === 'svg' || count !== undefined || from !== undefined || again !== undefined
}

/** The words say it better than the fields. */
export function svgCount({ goal, count, variations, again }: TaskAsk): number {
  return again ? 1 : (countIn(goal) ?? count ?? variations ?? FIRST_COUNT)
}
