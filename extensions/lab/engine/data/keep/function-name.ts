import { badInput } from '#packages/contracts'
import { keptNameProblem } from '../../shelf/kept-functions.ts'

const FIX =
  'A kept function is named lab.<verb_noun>, with one of the verbs read, search, find, list, get, save, send, make, add, remove, change.'

export function refuseFunctionName(name: string) {
  const problem = keptNameProblem(name)
  if (problem) throw badInput(problem, { fix: FIX })
}

/** A name as the end of a function’s: each word there begins with a letter, so "Bert-2 mini" is "bert2_mini". */
export function snakeName(name: string): string {
  const snake = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .replace(/_(?=\d)/g, '')
  return /^[a-z]/.test(snake) ? snake : `model${snake}`
}
