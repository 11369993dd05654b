import { notBuilt } from '../../not-built.ts'
import type { CardOf, OneOffRun, PlaySession, PlayView, ScreenSize } from '../../types/play.ts'

/** The session of a tool’s card. Starts its program when it has none; a one-off must be going. */
export async function sessionOf(
  tool: string,
  options: CardOf & ScreenSize = {},
): Promise<PlaySession> {
  return notBuilt('a tool’s session', tool, options)
}

/** Starts a program that runs once. One that still runs under the key is answered instead. */
export async function startOnce(
  key: string,
  run: OneOffRun,
  size: ScreenSize = {},
): Promise<PlayView> {
  return notBuilt('a program that runs once', key, run, size)
}

/** Waits until nothing runs under the key; false when the milliseconds passed first. */
export async function onceEnded(key: string, ms: number): Promise<boolean> {
  return notBuilt('the end of a program that runs once', key, ms)
}

/** Ends a card’s program and forgets its session; false when there was none. */
export async function closeTool(tool: string, options: CardOf = {}): Promise<boolean> {
  return notBuilt('a card that closes', tool, options)
}

/** Stops a tool’s own card before what it runs over moves; whether it ran. */
export async function stopForMove(tool: string): Promise<boolean> {
  return notBuilt('a card that stops for a move', tool)
}

/** Starts it again, with these words on the card. */
export async function startAgain(tool: string, words: string): Promise<void> {
  return notBuilt('a card that starts again', tool, words)
}
