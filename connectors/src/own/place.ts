import { basename } from 'node:path'
import { present } from '#packages/contracts'
import type { OwnConnector, OwnPlace, ServerRun } from '../types.ts'
import { isLink } from './mcp-client.ts'
import { splitCommand } from './split-command.ts'

export function placeOf({ address, run, base }: OwnConnector): OwnPlace {
  return present({ address, run, base })
}

/** The row with the names alone of the program or the host in the place of where it is. */
export function withNames({ base: _, ...row }: OwnConnector): OwnConnector {
  const address = placeName(row)
  return row.kind === 'api' ? { ...row, address } : { ...row, address, run: namesOf(runIn(row)) }
}

/** The name alone of the program or the host. */
export function placeName(place: OwnPlace): string {
  const run = namesOf(runIn(place))
  return 'link' in run ? run.link : run.command
}

/** Without what may hold a key. */
export function namesOf(run: ServerRun): ServerRun {
  if ('link' in run) return { ...run, link: hostOf(run.link) }
  return { ...run, command: basename(run.command), args: [] }
}

/** How a server is reached, also one that was added by its link or its command line. */
export function runIn({ address, run }: OwnPlace): ServerRun {
  if (run) return run
  if (isLink(address)) return { link: address }
  const [command = '', ...args] = splitCommand(address)
  return { command, args, env: [] }
}

function hostOf(link: string) {
  return URL.parse(link)?.host ?? ''
}

/** As far as one can see: an option, a value or a password is in it. */
export function mayHoldKey(place: OwnPlace) {
  return /--|[?=]|:\/\/[^/"]*@/.test(JSON.stringify(place))
}
