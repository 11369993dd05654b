import { isRecord } from '#packages/contracts'

/** The command that a tool’s input holds, without the shell that runs it. */
export function commandIn(input: unknown): string | undefined {
  if (!isRecord(input)) return undefined
  const command = [input.command, input.cmd].find(Boolean)
  if (!Array.isArray(command)) return typeof command === 'string' ? command : undefined
  return scriptIn(command) ?? command.join(' ')
}

/** What a shell is told to run: `["bash", "-lc", "npm test"]` runs `npm test`. */
export function scriptIn([shell, option, script, ...more]: readonly unknown[]): string | undefined {
  const isShell = /sh(\.exe)?$/.test(String(shell)) && /-l?c$/.test(String(option))
  return isShell && typeof script === 'string' && more.length === 0 ? script : undefined
}
