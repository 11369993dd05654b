/** What of the person’s becomes what of the demo person’s. */
export interface MaskTable {
  rows: MaskRow[]
  [more: string]: unknown
}

export interface MaskRow {
  /**
   * A `chat` and a `file` are also let into the recording. A `word` is swapped in what comes in, and
   * never back.
   */
  kind: 'chat' | 'file' | 'value' | 'word'
  real: string[]
  /** One for each real value. */
  demo: string[]
  /** Of a chat: what its messages become; "keep" keeps them. */
  words?: string
}

/** Where a real value stands in a text, and what it becomes. */
export interface MaskSpan {
  at: number
  end: number
  to: string
}

/**
 * Stands between the engine, which sees the demo person, and the world, which sees the real one.
 * `swap…` makes real values demo ones, `unswap…` the reverse. What holds none comes back as it was.
 */
export interface Mask {
  readonly table: MaskTable
  /** Of the demo side alone: a digest of real values could be guessed. */
  readonly version: string
  /** Every form of a real value, in small letters. */
  readonly reals: readonly string[]
  swapText(text: string, depth?: number): string
  /** Without the rows of words: for what is written. */
  keepText(text: string, depth?: number): string
  unswapText(text: string): string
  swapNumber(number: number): number
  unswapNumber(number: number): number
  /** At every depth. */
  swapValue(value: unknown): unknown
  unswapValue(value: unknown): unknown
  /** A body or a program’s output: JSON, lines of JSON, or text. */
  swapWords(text: string): string
  unswapWords(text: string): string
  spans(text: string): MaskSpan[]
  /** The row of a real value, however it is written. */
  row(value: unknown): MaskRow | undefined
  has(value: unknown): boolean
  chat(value: unknown): MaskRow | undefined
  file(key: unknown): boolean
}
