import type { HelperMode, HelperModel } from '../types.ts'

export const ID = 'claude-code'
export const NAME = 'Claude Code'

const EFFORTS = ['low', 'medium', 'high', 'xhigh', 'max']

export const MODELS: readonly HelperModel[] = [
  {
    id: 'sonnet-5.5',
    name: 'Sonnet 5.5',
    cli: 'claude-sonnet-5-5',
    alias: 'sonnet',
    line: 'The usual pick',
    usual: true,
    efforts: EFFORTS,
  },
  {
    id: 'opus-5.5',
    name: 'Opus 5.5',
    cli: 'claude-opus-5-5',
    alias: 'opus',
    line: 'Hard changes across many files',
    efforts: EFFORTS,
  },
  {
    id: 'fable-5.1',
    name: 'Fable 5.1',
    cli: 'claude-fable-5-1',
    alias: 'fable',
    line: 'Long, careful work',
    efforts: EFFORTS,
  },
  {
    id: 'haiku-5.5',
    name: 'Haiku 5.5',
    cli: 'claude-haiku-5-5',
    alias: 'haiku',
    line: 'Small fixes',
    efforts: EFFORTS,
  },
]

/** The program’s word for each mode. */
export const PERMISSION: Record<HelperMode, string> = {
  plan: 'plan',
  edit: 'acceptEdits',
  full: 'bypassPermissions',
}
