import { notBuilt } from '../../not-built.ts'
import type { Pty, PtyRequest } from '../../types/pty.ts'

/**
 * Starts a program on a terminal of its own. One that isn’t there says so in its output and ends with
 * 127. Listen at once: nothing is printed before the next turn of the loop.
 */
export async function openPty(request: PtyRequest): Promise<Pty> {
  return notBuilt('a pseudo-terminal', request)
}

/** The way in which this computer makes terminals, for the log. */
export async function ptyWords(): Promise<string> {
  return notBuilt('the way to a pseudo-terminal')
}
