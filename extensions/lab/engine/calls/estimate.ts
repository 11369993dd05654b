import { notBuilt } from '../state/not-built.ts'
import type { Estimate } from '../types/calls.ts'

/** What prompts will cost, before they are asked. Their number alone will do. */
export function estimateOf(
  model: string,
  prompts: string[] | number,
  options: { system?: string /** Tokens of one. */; answer?: number } = {},
): Estimate {
  return notBuilt('estimateOf', model, prompts, options)
}
