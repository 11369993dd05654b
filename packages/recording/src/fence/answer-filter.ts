import { isRecord, parseJson } from '#packages/contracts'
import type { ProgramResult } from '#packages/engine'
import type { AllowedAccounts } from '../types/index.ts'
import { filterGhRead, filterGogList } from './filters.ts'
import { isGogList } from './gog.ts'
import { programName } from './refused-program.ts'

type AnswerFilter = (result: ProgramResult) => ProgramResult

/** Takes other accounts and owners out of a program’s answer; undefined where none can be in it. */
export function answerFilter(
  command: string,
  args: string[],
  accounts: AllowedAccounts,
): AnswerFilter | undefined {
  const program = programName(command)
  if (program === 'gog' && isGogList(args)) {
    return (result) =>
      result.code === 0 ? { ...result, out: filterGogList(result.out, accounts) } : result
  }
  if (program !== 'gh' || !filterGhRead(args, '')) return undefined
  return (result) => {
    const { out, dropped } = filterGhRead(args, result.out) ?? { out: '', dropped: -1 }
    // GitHub’s own words on a failure stay; half a list, from a gh that was stopped, doesn’t.
    const isFailure = result.code !== 0 && dropped < 0 && isRecord(parseJson(result.out))
    return isFailure ? result : { ...result, out }
  }
}
