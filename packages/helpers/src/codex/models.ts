import type { HelperModel } from '../types.ts'

export const ID = 'codex'
export const NAME = 'Codex'

const FIVE = ['low', 'medium', 'high', 'xhigh', 'max']
const SIX = [...FIVE, 'ultra']

export const MODELS: readonly HelperModel[] = [
  {
    id: 'gpt-6.1-sol',
    name: 'GPT-6.1-Sol',
    cli: 'gpt-6.1-sol',
    line: 'The newest workhorse, for coding and everyday work: the usual pick',
    usual: true,
    efforts: SIX,
    effort: 'low',
  },
  {
    id: 'gpt-6-astra',
    name: 'GPT-6-Astra',
    cli: 'gpt-6-astra',
    line: 'Frontier intelligence, for the hardest work',
    efforts: SIX,
    effort: 'low',
  },
  {
    id: 'gpt-6.1-terra',
    name: 'GPT-6.1 Terra',
    cli: 'gpt-6.1-terra',
    line: 'The newest, and far more efficient',
    efforts: SIX,
    effort: 'low',
  },
  {
    id: 'gpt-6-sol',
    name: 'GPT-6-Sol',
    cli: 'gpt-6-sol',
    line: 'The workhorse before it',
    efforts: SIX,
    effort: 'medium',
  },
  {
    id: 'gpt-6-luna',
    name: 'GPT-6-Luna',
    cli: 'gpt-6-luna',
    line: 'Fast and cheap, for easier work',
    efforts: FIVE,
    effort: 'medium',
  },
  {
    id: 'gpt-5.6-sol',
    name: 'GPT-5.6-Sol',
    cli: 'gpt-5.6-sol',
    line: 'An older workhorse',
    efforts: SIX,
    effort: 'low',
    was: ['gpt-5.6'],
  },
  {
    id: 'gpt-5.6-terra',
    name: 'GPT-5.6-Terra',
    cli: 'gpt-5.6-terra',
    line: 'An older balanced model, for plain work',
    efforts: SIX,
    effort: 'medium',
    was: ['gpt-5.6-codex'],
  },
  {
    id: 'gpt-5.6-luna',
    name: 'GPT-5.6-Luna',
    cli: 'gpt-5.6-luna',
    line: 'An older fast model',
    efforts: FIVE,
    effort: 'medium',
    was: ['gpt-5.6-codex-mini'],
  },
]

/** The row of a model by any id that it has or had. */
export function modelOf(id: string): HelperModel | undefined {
  return MODELS.find((row) => row.id === id || row.was?.includes(id))
}
