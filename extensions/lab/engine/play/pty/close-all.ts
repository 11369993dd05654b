import { notBuilt } from '../../not-built.ts'

/** Ends every card’s programs at once, while the engine waits: for its own end, and a reset. */
export function closeAllNow(): void {
  notBuilt('the end of all cards')
}
