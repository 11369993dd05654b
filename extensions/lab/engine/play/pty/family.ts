import { notBuilt } from '../../not-built.ts'
import type { TerminalProcess } from '../../types/pty.ts'

/** The processes on these terminals, read in one pass while the engine waits. */
export function familyNow(ttys: readonly string[]): Map<string, TerminalProcess[]> {
  return notBuilt('the processes on terminals', ttys)
}
