import { count, usd } from '#packages/contracts'
import { isLocal } from '#packages/models'
import { platformWords } from '#packages/os'
import { lab } from '../state/lab.ts'
import type { Estimate } from '../types/calls.ts'
import { namedModel } from './named-model.ts'

const LETTERS_A_TOKEN = 3.5

/** Of a prompt that isn’t written yet. */
const PROMPT_TOKENS = 300

const ANSWER_TOKENS = 400

interface EstimateOptions {
  system?: string
  /** Tokens of one; 400 when absent. */
  answer?: number
}

/** What prompts will cost, before they are asked. Their number alone will do. */
export function estimateOf(
  model: string,
  prompts: string[] | number,
  { system = '', answer = ANSWER_TOKENS }: EstimateOptions = {},
): Estimate {
  const { library } = lab().e.models
  const { name } = namedModel(model)
  const run = library.run(model) ?? library.anyRunOf(model)?.run
  const n = Array.isArray(prompts) ? prompts.length : Math.max(0, Math.round(prompts))
  const lead = `${count(n, 'prompt')} to ${name}:`
  if (isLocal(model) || run?.tier === 'free') {
    const line = `${lead} nothing per use, this ${platformWords().computer}’s time`
    return { model, name, prompts: n, dollars: 0, free: true, line }
  }

  const price = run?.tokens ?? library.resolve(model)?.tokens
  const own = Array.isArray(prompts)
    ? prompts.reduce((sum, prompt) => sum + tokensOf(prompt), 0)
    : n * PROMPT_TOKENS
  const tokensIn = own + n * tokensOf(system)
  const tokensOut = n * answer
  const dollars = price ? tokensIn * price.in + tokensOut * price.out : 0
  return {
    model,
    name,
    prompts: n,
    dollars: Math.round(dollars * 1e6) / 1e6,
    free: false,
    line: `${lead} ${price ? `about ${usd(dollars)}` : 'its price isn’t known'}`,
  }
}

function tokensOf(text: string): number {
  return Math.ceil(text.length / LETTERS_A_TOKEN)
}
