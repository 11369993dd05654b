import { notBuilt } from '../not-built.ts'
import type { MaskSpan } from '../types/index.ts'
import type { Pair } from './rows.ts'

/** Puts one value of each pair in the other’s place, in whatever it is handed. */
export class Swap {
  /** `hook` is applied to each plain object after its values were swapped. */
  constructor(pairs: Pair[], hook?: (object: Record<string, unknown>) => Record<string, unknown>) {
    notBuilt('Swap', pairs, hook)
  }

  /** Every value that is looked for, in small letters. */
  get from(): string[] {
    return notBuilt('Swap.from')
  }

  /** Also where values are percent-encoded, or in base64 up to two levels deep. */
  text(text: string, depth = 0): string {
    return notBuilt('Swap.text', text, depth)
  }

  spans(text: string): MaskSpan[] {
    return notBuilt('Swap.spans', text)
  }

  number(number: number): number {
    return notBuilt('Swap.number', number)
  }

  value(value: unknown): unknown {
    return notBuilt('Swap.value', value)
  }

  words(text: string): string {
    return notBuilt('Swap.words', text)
  }
}
