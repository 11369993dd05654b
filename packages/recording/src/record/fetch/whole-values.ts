import { StreamSwap } from '../../mask/stream-swap.ts'
import { idsIn, uuidsIn } from '../../normal/ids.ts'
import { ownPaths, personFolder } from '../../normal/own-paths.ts'
import type { Chunk, MaskSpan, NormaliseOptions } from '../../types/index.ts'

/**
 * A stream in whole lines, with each path, id and key in the one event in which it begins. Models write
 * them bit by bit: no single bit would be scrubbed, nor named anew by a replay. Each piece is parsed as it
 * comes: a long answer’s end would hold up the engine.
 */
export function wholeValues(options: NormaliseOptions) {
  const swap = new StreamSwap({
    reals: [],
    spans: (text) => valuesIn(text, options),
    swapValue: (value) => value,
    swapWords: (line) => line,
  })
  /** Of each line, when it ended. */
  const times: number[] = []
  let rest = ''
  let last = 0

  return {
    add(at: number, text: string) {
      last = at
      const [first = '', ...more] = text.split('\n')
      rest += first
      for (const next of more) {
        swap.hold(rest, true)
        times.push(at)
        rest = next
      }
    },

    end(): Chunk[] {
      if (rest) swap.hold(rest, false)
      const whole = swap.end()
      const chunks: Chunk[] = []
      for (const [index, line] of (whole ? whole.split(/(?<=\n)/) : []).entries()) {
        const at = times[index] ?? last
        const chunk = chunks.at(-1)
        if (chunk?.[0] === at) chunk[1] += line
        else chunks.push([at, line])
      }
      return chunks
    },
  }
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
