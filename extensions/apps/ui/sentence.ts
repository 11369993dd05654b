import { upperFirst } from '#packages/contracts'

/** The engine’s lines may begin in the middle of a sentence, or with the name of a function or file. */
export function sentence(line: string): string {
  return /^[a-z]+ /.test(line) ? upperFirst(line) : line
}
