import { isRecord } from '#packages/contracts'

/** The command that a tool’s input holds, without the shell that runs it. */
export function commandIn(input: unknown): string | undefined {
  if (!isRecord(input)) return undefined
  const command = [input.command, input.cmd].find(Boolean)
  if (!Array.isArray(command)) return typeof command === 'string' ? command : undefined
  const words = command.map((word) => (typeof word === 'string' ? word : JSON.stringify(word)))
  return scriptIn(words) ?? words.join(' ')
}

/** What a shell is told to run: `["bash", "-lc", "npm test"]` runs `npm test`. */
function scriptIn([shell = '', option = '', script, ...more]: string[]): string | undefined {
  const isShell = /sh(\.exe)?$/.test(shell) && /-l?c$/.test(option)
  return isShell && more.length === 0 ? script : undefined
}
