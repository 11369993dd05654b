import { upperFirst } from '#packages/contracts'

/** How an extension stands, in a word or two. */
export const STANDINGS = {
  on: { tone: 'ok', words: 'On' },
  off: { tone: 'dim', words: 'Off' },
  starting: { tone: 'info', words: 'Starting' },
  stopped: { tone: 'bad', words: 'Stopped' },
  refused: { tone: 'bad', words: 'Can’t be switched on' },
} as const

/** Why it stands so: the engine’s lines may begin in the middle of a sentence, or with a file’s name. */
export function sentence(line: string): string {
  return /^[a-z]+ /.test(line) ? upperFirst(line) : line
}
