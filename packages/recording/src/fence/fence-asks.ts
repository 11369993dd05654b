import type { AllowedAccounts } from '../types/index.ts'
import { ORG } from './accounts.ts'
import { readIn } from './gh/read.ts'
import { cutPath, isQuery, queriesIn, queryInPart, searchInOrg } from './gh/search.ts'
import { programName, refusedProgram } from './refused-program.ts'

/** The arguments as they are sent: a search at GitHub stays in the organisation. */
export function fenceAsks(command: string, args: string[], accounts: AllowedAccounts): string[] {
  if (programName(command) !== 'gh') return args
  const read = readIn(args)
  if (read?.kind !== 'search' || refusedProgram(command, args, accounts) !== undefined) return args

  const sent = [...args]
  for (const { at, from, text } of read.fields.filter(isQuery)) {
    sent[at] = `${args[at]?.slice(0, from)}q=${searchInOrg(text.slice(2))}`
  }
  const { place, parts } = cutPath(read.path)
  const inside = parts.map(partInOrg)
  if (queriesIn(read).length === 0) inside.push(`q=${encodeURIComponent(`org:${ORG}`)}`)
  if (inside.join('&') !== parts.join('&')) sent[read.at] = `${place}?${inside.join('&')}`
  return sent
}

function partInOrg(part: string): string {
  const query = queryInPart(part)
  if (query === undefined) return part
  const inside = searchInOrg(query)
  return inside === query ? part : `q=${encodeURIComponent(inside)}`
}
