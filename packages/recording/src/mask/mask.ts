import { canonical } from '../normal/canonical.ts'
import { digest } from '../normal/digest.ts'
import type { Mask as MaskLike, MaskRow, MaskSpan, MaskTable } from '../types/index.ts'
import { digitsOf } from './phones.ts'
import { formsOf, type Pair, rowProblem } from './rows.ts'
import { selfIn } from './self.ts'
import { Swap } from './swap.ts'

/** Built once for a recording: it makes three patterns of all that the table holds. */
export class Mask implements MaskLike {
  readonly table: MaskTable
  readonly version: string
  readonly reals: readonly string[]
  readonly #toDemo: Swap
  readonly #written: Swap
  readonly #toReal: Swap
  /** By a real value in small letters. */
  readonly #rows = new Map<string, MaskRow>()

  /** Throws for a row that can’t be used. */
  constructor(table: MaskTable) {
    const bothWays: Pair[] = []
    const words: Pair[] = []
    for (const [place, row] of table.rows.entries()) {
      const problem = rowProblem(row)
      if (problem) throw new Error(`Row ${place + 1} of the mask can’t be used: ${problem}`)
      for (const pair of pairsOf(row)) {
        this.#rows.set(pair[0].toLowerCase(), row)
        if (row.kind === 'word') words.push(pair)
        else bothWays.push(pair)
      }
    }
    this.table = table
    this.version = versionOf(table.rows)
    this.#toDemo = new Swap([...bothWays, ...words], selfIn)
    this.#written = new Swap(bothWays)
    this.#toReal = new Swap(bothWays.map(([real, demo]) => [demo, real]))
    this.reals = this.#toDemo.from
  }

  swapText(text: string, depth = 0): string {
    return this.#toDemo.text(text, depth)
  }

  keepText(text: string, depth = 0): string {
    return this.#written.text(text, depth)
  }

  unswapText(text: string): string {
    return this.#toReal.text(text)
  }

  swapNumber(number: number): number {
    return this.#toDemo.number(number)
  }

  unswapNumber(number: number): number {
    return this.#toReal.number(number)
  }

  swapValue(value: unknown): unknown {
    return this.#toDemo.value(value)
  }

  unswapValue(value: unknown): unknown {
    return this.#toReal.value(value)
  }

  swapWords(text: string): string {
    return this.#toDemo.words(text)
  }

  unswapWords(text: string): string {
    return this.#toReal.words(text)
  }

  spans(text: string): MaskSpan[] {
    return this.#toDemo.spans(text)
  }

  row(value: unknown): MaskRow | undefined {
    const text = String(value ?? '')
      .trim()
      .toLowerCase()
    const row = this.#rows.get(text)
    if (row || !/^[\d+\s().-]+$/.test(text)) return row
    const digits = digitsOf(text)
    return digits.length >= 7 ? this.#rows.get(digits) : undefined
  }

  has(value: unknown): boolean {
    return this.row(value) !== undefined
  }

  chat(value: unknown): MaskRow | undefined {
    const row = this.row(value)
    return row?.kind === 'chat' ? row : undefined
  }

  file(key: unknown): boolean {
    return this.row(key)?.kind === 'file'
  }
}

function pairsOf({ real, demo }: MaskRow): Pair[] {
  return real.flatMap((value, place) => formsOf(value, demo[place] ?? ''))
}

function versionOf(rows: MaskRow[]): string {
  const demoSide = rows.map(({ kind, demo, words = null }) => ({ kind, demo, words }))
  return digest(canonical(demoSide)).slice(0, 16)
}
