import { notBuilt } from '../../not-built.ts'
import type { Span, Token } from '../../types/terminal.ts'

/** What a program printed line by line: rows without a width. `height` are the terminal’s rows. */
export class Lines {
  /** The cursor, from 0. */
  r = 0
  c = 0
  /** How many rows there are. */
  count = 1
  readonly height: () => number

  constructor(height: () => number = () => 24) {
    this.height = height
  }

  apply(token: Token): void {
    notBuilt('a token on lines', token)
  }

  /** Prints at the cursor. */
  put(text: string): void {
    notBuilt('a text on lines', text)
  }

  lines(from = 0, to = this.count): Span[][] {
    return notBuilt('rows as lines', from, to)
  }

  /** A row’s letters; empty for one that isn’t there. */
  rowText(row: number): string {
    return notBuilt('a row’s text', row)
  }

  /** The cursor’s row up to the cursor. */
  beforeCursor(): string {
    return notBuilt('the row up to the cursor')
  }

  /** The cursor stands on the last row, behind its words. */
  partial(): boolean {
    return notBuilt('a line left open')
  }

  /** Lets so many rows go from the top and gives their texts; the cursor stays on its row. */
  takeTop(count: number): string[] {
    return notBuilt('rows that are let go', count)
  }
}
