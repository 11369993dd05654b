import type { Problem } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { CodeImport } from '../types.ts'

const SIGN_IN =
  /gh auth login|authentication (failed|required)|could not read username|terminal prompts disabled|http 40[13]|permission denied \(publickey\)|not logged in/i
const NO_REPOSITORY = /could not resolve to a repository|not found/i
const NO_ANSWER = /could not resolve host|unable to access|network is unreachable|timed out/i

/** How many of its last lines tell whoever looks closer. */
const DETAIL_LINES = 12

/** Why a repository didn’t come down, by what gh or git printed. */
export function importFailure({ repo, by, lines }: CodeImport, output: string): Problem {
  const detail = lines.slice(-DETAIL_LINES).join('\n')
  if (SIGN_IN.test(output)) {
    return {
      line: `${repo} needs a sign-in.`,
      detail,
      fix: 'Sign in with gh first: run gh auth login in Terminal, then import it again.',
    }
  }
  if (NO_REPOSITORY.test(output)) {
    const signIn = by === 'gh' ? '' : ', or sign in with gh first if it is private'
    return {
      line: `GitHub has no repository ${repo} you can reach.`,
      detail,
      fix: `Check its name${signIn}.`,
    }
  }
  if (NO_ANSWER.test(output)) {
    return {
      line: 'GitHub didn’t answer.',
      detail,
      fix: `Check this ${platformWords().computer} is online, then import it again.`,
    }
  }
  return { line: `${repo} didn’t come down from GitHub.`, detail }
}
