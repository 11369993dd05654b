import { isRecord, present } from '#packages/contracts'
import { splitCommand } from '../own/split-command.ts'
import type { McpSheet } from '../types.ts'
import { textIn, textsIn } from './fields.ts'

/** An MCP server’s sheet as the window sends it. */
export function sheetIn(body: Record<string, unknown>): McpSheet {
  return present({
    name: textIn(body.name),
    ...commandIn(body),
    env: valuesIn(body.env),
    link: textIn(body.link),
    header: textIn(body.header),
    token: textIn(body.token),
  })
}

/** A command line that comes without a list of arguments holds them itself. */
function commandIn({ command, args }: Record<string, unknown>) {
  const line = textIn(command)?.trim()
  if (!line) return {}
  const list = textsIn(args)
  const [program = line, ...rest] = list ? [line, ...list] : splitCommand(line)
  return { command: program, args: rest }
}

/** From a record, or from lines of a name, "=" and a value; "#" begins a comment. */
function valuesIn(env: unknown): Record<string, string> | undefined {
  if (isRecord(env)) {
    const values = Object.entries(env)
    return Object.fromEntries(values.map(([name, value]) => [name, String(value ?? '')]))
  }
  if (typeof env !== 'string') return undefined
  const lines = env.split('\n').map((line) => line.trim())
  return Object.fromEntries(lines.filter((line) => line && !line.startsWith('#')).map(valueIn))
}

function valueIn(line: string): [name: string, value: string] {
  const [name = '', ...rest] = line.split('=')
  const value = rest.join('=').trim()
  return [name.trim(), /^(["'])(.*)\1$/.exec(value)?.[2] ?? value]
}
