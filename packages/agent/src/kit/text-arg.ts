import { badInput } from '#packages/contracts'

/**
 * A text among a call’s arguments, empty when missing. Anything else is refused: a record written
 * as a text would put "[object Object]" over a file.
 */
export function textArg(args: Record<string, unknown>, name: string): string {
  const value = args[name] ?? ''
  if (typeof value !== 'string') throw badInput(`${name} must be a text.`)
  return value
}

/** A text that a call must have: one that was forgotten or misnamed would empty a file. */
export function neededText(args: Record<string, unknown>, name: string): string {
  if (args[name] === undefined) throw badInput(`${name} is missing.`)
  return textArg(args, name)
}
