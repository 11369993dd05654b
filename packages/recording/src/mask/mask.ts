import { notBuilt } from '../not-built.ts'
import type { Mask as MaskLike, MaskRow, MaskSpan, MaskTable } from '../types/index.ts'

export class Mask implements MaskLike {
  readonly table: MaskTable
  readonly version: string
  readonly reals: readonly string[]

  /** Throws for a row that can’t be used. */
  constructor(table: MaskTable) {
    this.table = table
    this.version = notBuilt('Mask.version')
    this.reals = notBuilt('Mask.reals')
  }

  swapText(text: string, depth = 0): string {
    return notBuilt('swapText', text, depth)
  }

  keepText(text: string, depth = 0): string {
    return notBuilt('keepText', text, depth)
  }

  unswapText(text: string): string {
    return notBuilt('unswapText', text)
  }

  swapNumber(number: number): number {
    return notBuilt('swapNumber', number)
  }

  unswapNumber(number: number): number {
    return notBuilt('unswapNumber', number)
  }

  swapValue(value: unknown): unknown {
    return notBuilt('swapValue', value)
  }

  unswapValue(value: unknown): unknown {
    return notBuilt('unswapValue', value)
  }

  swapWords(text: string): string {
    return notBuilt('swapWords', text)
  }

  unswapWords(text: string): string {
    return notBuilt('unswapWords', text)
  }

  spans(text: string): MaskSpan[] {
    return notBuilt('spans', text)
  }

  row(value: unknown): MaskRow | undefined {
    return notBuilt('row', value)
  }

  has(value: unknown): boolean {
    return notBuilt('has', value)
  }

  chat(value: unknown): MaskRow | undefined {
    return notBuilt('chat', value)
  }

  file(key: unknown): boolean {
    return notBuilt('file', key)
  }
}
