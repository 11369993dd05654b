import { StreamSwap } from '../../mask/stream-swap.ts'
import { idsIn, uuidsIn } from '../../normal/ids.ts'
import { ownPaths, personFolder } from '../../normal/own-paths.ts'
import type { Chunk, MaskSpan, NormaliseOptions } from '../../types/index.ts'

/**
 * The same stream in whole lines, with each path, id and key in the one event in which it begins.
 * Models write them bit by bit: no single bit would be scrubbed, nor named anew by a replay.
 */
export function wholeValues(chunks: Chunk[], options: NormaliseOptions): Chunk[] {
  const swap = new StreamSwap({
    reals: [],
    spans: (text) => valuesIn(text, options),
    swapValue: (value) => value,
    swapWords: (line) => line,
  })
  /** Of each line, the chunk in which it ended. */
  const places: number[] = []
  let rest = ''
  for (const [place, [, text]] of chunks.entries()) {
    const lines = (rest + text).split('\n')
    rest = lines.pop() ?? ''
    for (const line of lines) {
      swap.hold(line, true)
      places.push(place)
    }
  }
  if (rest) swap.hold(rest, false)

  const whole = swap.end()
  const texts = new Map<number, string>()
  for (const [at, line] of (whole ? whole.split(/(?<=\n)/) : []).entries()) {
    const place = places[at] ?? chunks.length - 1
    texts.set(place, (texts.get(place) ?? '') + line)
  }
  return [...texts].map(([place, text]) => [chunks[place]?.[0] ?? 0, text])
}

/** Where a value stands that is another one in a replay, or isn’t kept. */
function valuesIn(text: string, options: NormaliseOptions): MaskSpan[] {
  const folder = personFolder()
  const values = new Set([
    ...(options.secrets ?? []),
    ...ownPaths(options).home,
    ...(folder ? [folder] : []),
    ...uuidsIn(text),
    ...idsIn(text).map(({ id }) => id),
  ])
  const patterns = [...values]
    .filter((value) => value.length > 5)
    .sort((a, b) => b.length - a.length)
    .map((value) => RegExp.escape(value))
  if (patterns.length === 0) return []
  return [...text.matchAll(new RegExp(patterns.join('|'), 'g'))].map(({ 0: value, index }) => ({
    at: index,
    end: index + value.length,
    to: value,
  }))
}
