import { notBuilt } from '../../not-built.ts'

/** Ends what a crash left running, while the engine waits. Gives the keys of all that had run. */
export function endLeftPrograms(): string[] {
  return notBuilt('programs that a crash left')
}

/** Writes down a card’s program, so that a crash doesn’t leave it running for good. */
export function noteStarted(key: string, pid: number): void {
  notBuilt('a program that started', key, pid)
}

/** It ended, or its card closed. */
export function noteEnded(key: string, pid?: number): void {
  notBuilt('a program that ended', key, pid)
}

/** The card is open again: nothing is told of the crash any more. */
export function startedAgain(key: string): void {
  notBuilt('a card that is open again', key)
}

/** Whether the card’s program ended with a crash of the engine. */
export function wasGone(key: string): boolean {
  return notBuilt('a card that a crash closed', key)
}
