import { notBuilt } from '../../not-built.ts'
import type { Pty } from '../../types/pty.ts'

/** Ends a card’s program and all that it left on its terminal; kills what is there after the grace. */
export async function hangUp(pty: Pty, grace: number): Promise<void> {
  return notBuilt('a card that hangs up', pty, grace)
}
