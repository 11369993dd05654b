import { isOrg, ORG } from '../accounts.ts'

const REPOSITORY =
  /^(?:(?:https:\/\/(?:www\.)?)?github\.com\/|git@github\.com:)?([a-z\d-]+)\/[\w.-]+\/?$/i

/** How git may fetch. */
const CLONE_FLAG =
  /^(?:--progress|--quiet|-q|--single-branch|--no-tags|--depth(?:=\d+)?|--branch(?:=\S+)?|-b|--filter=\S+)$/

/** Their value is the next argument. */
const VALUED = new Set(['--depth', '--branch', '-b'])

/** Why `gh repo clone` mustn’t be run; `args` are those after it. */
export function refusedClone(args: string[]): string | undefined {
  const [repository = '', ...more] = args
  if (!isOrg(REPOSITORY.exec(repository)?.[1])) {
    return `gh clones only ${ORG}’s repositories under a flow, named with the org`
  }
  const end = more.indexOf('--')
  const folder = end < 0 ? more : more.slice(0, end)
  if (folder.length > 1 || folder[0]?.startsWith('-')) {
    return 'gh repo clone takes a repository and a folder under a flow, and git’s flags after --'
  }
  const flags = end < 0 ? [] : more.slice(end + 1)
  for (let at = 0; at < flags.length; at++) {
    const flag = flags[at] ?? ''
    if (!CLONE_FLAG.test(flag)) {
      return `gh repo clone hands git only how it comes down under a flow, never ${flag}`
    }
    if (VALUED.has(flag)) at++
  }
  return undefined
}
