import { hasLongNumber } from '../normal/long-numbers.ts'
import type { Mask, MaskSpan } from '../types/index.ts'
import { jsonLine } from './json-line.ts'
import { OpenEnds } from './open-ends.ts'
import { type Piece, takePieces } from './pieces.ts'

/** So much of a text that has gone on is kept, to see where the next word begins. */
const BEFORE = 64

type Swapper = Pick<Mask, 'reals' | 'spans' | 'swapValue' | 'swapWords'>

interface HeldLine {
  line: string
  end: '\n' | ''
  event?: PiecedEvent
}

interface PiecedEvent {
  lead: string
  value: object
  pieces: Piece[]
  /** A "\r" where lines end in two characters. */
  tail: string
}

/** Swaps a streamed answer line by line, also a value that the world wrote in several pieces. */
export class StreamSwap {
  readonly #mask: Swapper
  readonly #openEnds: OpenEnds
  /** By channel, the end of what has gone on, in the world’s words. */
  readonly #before = new Map<string, string>()
  #lines: HeldLine[] = []

  constructor(mask: Swapper) {
    this.#mask = mask
    this.#openEnds = new OpenEnds(mask.reals)
  }

  /** A line without its break. Answers what may go on, which may be nothing yet. */
  push(line: string, broken: boolean): string {
    for (const { channel, text } of this.hold(line, broken)) this.#openEnds.add(channel, text)
    return this.#openEnds.any() ? '' : this.end()
  }

  /** A line that waits for the end in any case. */
  hold(line: string, broken: boolean): readonly Piece[] {
    const event = eventOf(line)
    this.#lines.push({ line, end: broken ? '\n' : '', event })
    return event?.pieces ?? []
  }

  /** All that is still held back. */
  end(): string {
    const pieces = this.#lines.flatMap(({ event }) => event?.pieces ?? [])
    for (const [channel, own] of Map.groupBy(pieces, (piece) => piece.channel)) {
      this.#swapPieces(channel, own)
    }
    const swapped = this.#lines.map((held) => this.#swapLine(held) + held.end).join('')
    this.#lines = []
    return swapped
  }

  /** A value is written whole in the piece in which it begins. */
  #swapPieces(channel: string, pieces: Piece[]): void {
    const before = this.#before.get(channel) ?? ''
    const text = before + pieces.map((piece) => piece.text).join('')
    const spans = this.#mask.spans(text).filter(({ at }) => at >= before.length)
    let at = before.length
    for (const piece of pieces) {
      const end = at + piece.text.length
      piece.becomes = swapPart(text, at, end, spans)
      at = end
    }
    this.#before.set(channel, text.slice(-BEFORE))
  }

  /** Byte for byte as it came, where nothing changes. */
  #swapLine({ line, event }: HeldLine): string {
    if (!event) return this.#mask.swapWords(line)
    const { lead, value, pieces, tail } = event
    const swapped = JSON.stringify(this.#mask.swapValue(value))
    const same = pieces.every(({ text, becomes }) => text === becomes)
    return same && swapped === JSON.stringify(value) ? line : lead + swapped + tail
  }
}

/** Undefined for a line without pieces, and for one whose ids a parse would round. */
function eventOf(line: string): PiecedEvent | undefined {
  const { lead = '', json } = jsonLine(line) ?? {}
  if (!json?.includes('"delta"') || hasLongNumber(json)) return undefined
  try {
    const value: object = JSON.parse(json)
    const pieces = takePieces(value)
    const tail = json.slice(json.trimEnd().length)
    return pieces.length > 0 ? { lead, value, pieces, tail } : undefined
  } catch {
    return undefined
  }
}

/** The text from one place to another, with the values that begin in it and without the rest. */
function swapPart(text: string, from: number, to: number, spans: MaskSpan[]): string {
  let part = ''
  let at = from
  for (const span of spans) {
    if (span.end <= from || span.at >= to) continue
    if (span.at >= from) part += text.slice(at, span.at) + span.to
    at = Math.min(span.end, to)
  }
  return part + text.slice(at, to)
}
