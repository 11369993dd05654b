import { notBuilt } from '../../not-built.ts'
import type { BytesSince, CardScreen, Span } from '../../types/terminal.ts'

/** The Terminal’s screen, with what scrolled off it and the bytes that draw it again. */
export class TermScreen implements CardScreen {
  rev = 0
  gen = 0
  title = ''
  cwd: string | undefined
  readonly changed: () => void

  constructor(rows: number, cols: number, changed: () => void = () => {}) {
    this.changed = changed
    notBuilt('the Terminal’s screen', rows, cols)
  }

  feed(chunk: string): void {
    notBuilt('output on the Terminal', chunk)
  }

  resize(rows: number, cols: number): void {
    notBuilt('the Terminal’s size', rows, cols)
  }

  onAlt(): boolean {
    return notBuilt('the Terminal’s alternate screen')
  }

  lines(): Span[][] {
    return notBuilt('the Terminal’s lines')
  }

  before(): string[] {
    return notBuilt('the Terminal’s scrollback')
  }

  cursorText(): string {
    return notBuilt('the row up to the cursor')
  }

  rawSince(count?: number): BytesSince {
    return notBuilt('the Terminal’s bytes', count)
  }

  printed(): boolean {
    return notBuilt('whether the shell printed anything')
  }

  restart(): void {
    notBuilt('the Terminal’s next start')
  }
}
