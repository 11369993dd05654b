import type { BytesSince, KeptBytes, Token } from '../../types/terminal.ts'

/** A program takes the alternate screen, or gives it back. */
export function altScreen(token: Token): 'on' | 'off' | undefined {
  if (token.t !== 'csi' || token.priv !== '?') return undefined
  if (!token.params.some((mode) => mode === 1049 || mode === 1047 || mode === 47)) return undefined
  if (token.final === 'h') return 'on'
  return token.final === 'l' ? 'off' : undefined
}

/** Names the mode that a token sets. */
export function modeKey(token: Token): string | undefined {
  if (token.t === 'esc') return token.c === '=' || token.c === '>' ? 'keypad' : undefined
  if (token.t !== 'csi') return undefined
  const { final, params, priv, mid } = token
  if ((final === 'h' || final === 'l') && !mid) return priv + params.join(';')
  if (priv) return undefined
  if (final === 'r') return 'margins'
  return final === 'm' ? 'pen' : undefined
}

/** A terminal is as it was at its start: https://vt100.net/docs/vt510-rm/RIS.html */
export function resetsAll(token: Token): boolean {
  return token.t === 'esc' && token.c === 'c'
}

/** Keeps the letters of a token that sets a mode: those of `src` from `start` to `end`. */
export function keepMode(
  { modes }: KeptBytes,
  token: Token,
  src: string,
  start: number,
  end: number,
): void {
  if (resetsAll(token)) modes.clear()
  const key = modeKey(token)
  if (key === undefined) return
  // A binary file can “set” any number of them.
  if (modes.has(key) || modes.size < MOST_MODES) modes.set(key, src.slice(start, end))
}

const MOST_MODES = 200

/** What a window that has `count` letters lacks. */
export function bytesSince(bytes: KeptBytes, count?: number): BytesSince {
  const { at, head, text } = bytes
  const to = at + text.length
  if (count !== undefined && count >= at && count <= to) {
    return { at: count, to, reset: false, text: text.slice(count - at) }
  }
  return { at, to, reset: true, text: head + text }
}

/** Begins them anew at a clear, whose own letters are added next. `rest` is what came before it. */
export function restartBytes(bytes: KeptBytes, rest: string): void {
  bytes.at += bytes.text.length + rest.length
  bytes.text = ''
  bytes.head = (bytes.on ?? '') + [...bytes.modes.values()].join('')
}
