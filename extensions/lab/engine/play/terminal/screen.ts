import { notBuilt } from '../../not-built.ts'
import type { Span, Token } from '../../types/terminal.ts'

/** The grid that a program draws on. Nothing is reflowed: the window’s own terminal does that. */
export class Screen {
  rows: number
  cols: number
  /** Hears each row that leaves over the top. */
  off?: (row: Span[]) => void

  constructor(rows: number, cols: number) {
    this.rows = rows
    this.cols = cols
  }

  apply(token: Token): void {
    notBuilt('a token on a screen', token)
  }

  resize(rows: number, cols: number): void {
    notBuilt('a screen’s size', rows, cols)
  }

  lines(): Span[][] {
    return notBuilt('a screen’s lines')
  }

  /** The cursor’s row up to the cursor. */
  cursorText(): string {
    return notBuilt('the row up to the cursor')
  }
}
