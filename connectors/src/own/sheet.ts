import { badInput, present } from '#packages/contracts'
import type { McpSheet, ServerRun } from '../types.ts'
import type { OwnSecrets } from './secrets.ts'

const LINK = /^https?:\/\/\S+$/i
const VARIABLE = /^[A-Za-z_]\w*$/

export interface SheetServer {
  run: ServerRun
  /** What lists show of it. */
  address: string
  secrets: OwnSecrets
}

/** Reads an MCP server’s sheet. What it leaves empty keeps what the changed server `had`. */
export function readSheet(sheet: McpSheet, had: OwnSecrets = {}): SheetServer {
  const link = sheet.link?.trim()
  const command = sheet.command?.trim()
  if (link && !command) {
    if (!LINK.test(link)) {
      throw badInput(`“${link}” isn’t a link.`, 'It starts with http:// or https://.')
    }
    const header = sheet.header?.trim() || undefined
    const key = sheet.token?.trim() || had.key
    return { run: { link, ...present({ header }) }, address: link, secrets: { key } }
  }
  if (!command || link) {
    throw badInput('Give a command to run on this computer, or a link.')
  }

  const env: Record<string, string> = {}
  for (const [name, value] of Object.entries(sheet.env ?? {})) {
    if (!VARIABLE.test(name)) throw badInput(`“${name}” can’t be an environment name.`)
    env[name] = value || (had.env?.[name] ?? '')
  }
  const args = (sheet.args ?? []).map(String)
  const address = [command, ...args]
    .map((word) => (/\s/.test(word) ? JSON.stringify(word) : word))
    .join(' ')
  return { run: { command, args, env: Object.keys(env) }, address, secrets: { key: had.key, env } }
}
