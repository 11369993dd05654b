import { notBuilt } from '../../not-built.ts'
import type { HandCommand } from '../../types/turns.ts'

/** What `python` was asked for, by its arguments. */
export function commandOf(args: readonly string[]): HandCommand {
  return notBuilt('a command of Python', args)
}
