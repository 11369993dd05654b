import { isOrg, ORG } from '../accounts.ts'
import { type GhCall, ghCall } from './api-call.ts'
import { ghRead, isRead } from './read.ts'
import { refusedClone } from './refused-clone.ts'
import { routeOf } from './route.ts'
import { queriesIn, refusedSearch } from './search.ts'

const GITHUB = 'github.com'

/** Why gh mustn’t be run so; `login` is the one that is allowed. */
export function refusedGh(args: string[], login: string | undefined): string | undefined {
  const [command, action] = args
  if (args.length === 1 && (command === '--version' || command === 'version')) return undefined
  if (!login) return 'no GitHub login is allowed under this flow'
  if (command === 'auth') {
    if (action === 'status') return undefined
    return 'gh runs only `auth status` of its sign-ins under a flow, never another `auth` command'
  }
  if (command === 'repo' && action === 'clone') return refusedClone(args.slice(2))
  if (command !== 'api') {
    return `gh runs only \`api\` under a flow (in ${ORG}), never another command`
  }

  const call = ghCall(args)
  const { path, host = GITHUB } = call
  if (host.toLowerCase() !== GITHUB) return `gh reaches only ${GITHUB} under a flow`
  if (path === undefined) return 'gh api names what it asks'
  if (/^\/?graphql$/i.test(path)) {
    return `gh reaches only ${ORG} under a flow, and graphql can’t say where`
  }
  return isRead(call) ? refusedGhRead(call, path) : refusedGhWrite(call, path)
}

function refusedGhRead(call: GhCall, path: string): string | undefined {
  const read = ghRead(path)
  if ('refused' in read) return read.refused
  if (read.kind === 'open') return undefined
  if (call.shaped.length > 0) {
    return `gh’s answer is filtered to ${ORG} under a flow, so it is read as GitHub gives it, never with ${call.shaped.join(' ')}`
  }
  if (read.kind === 'list') return undefined
  const queries = queriesIn(call)
  if (queries.some((query) => query.startsWith('@'))) {
    return 'a search under a flow names its words on the line, never from a file'
  }
  return queries.map(refusedSearch).find((why) => why !== undefined)
}

function refusedGhWrite({ verb }: GhCall, path: string): string | undefined {
  const [place, owner, repository] = routeOf(path) ?? []
  if (place === 'repos' && isOrg(owner) && repository !== undefined) return undefined
  const [target] = path.replace(/^\/+/, '').split('?', 1)
  return `gh writes only in ${ORG} under a flow, never ${verb} ${target}`
}
