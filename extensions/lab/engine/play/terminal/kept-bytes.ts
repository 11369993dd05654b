import { notBuilt } from '../../not-built.ts'
import type { BytesSince, KeptBytes, Token } from '../../types/terminal.ts'

/** A program takes the alternate screen, or gives it back. */
export function altScreen(token: Token): 'on' | 'off' | undefined {
  return notBuilt('the switch to the alternate screen', token)
}

/** Names the mode that a token sets. */
export function modeKey(token: Token): string | undefined {
  return notBuilt('a mode’s key', token)
}

/** What a window that has `count` letters lacks. */
export function bytesSince(bytes: KeptBytes, count?: number): BytesSince {
  return notBuilt('the bytes since a count', bytes, count)
}

/** Begins them anew at a clear, whose own letters are added next. `rest` is what came before it. */
export function restartBytes(bytes: KeptBytes, rest: string): void {
  notBuilt('bytes begun anew', bytes, rest)
}
