import type { Span, Token } from '../../types/terminal.ts'
import { PLAIN, sgr } from './pen.ts'
import { Row } from './row.ts'

/** No move makes a row longer: "go right by 999999999" in a binary file would fill the memory. */
const MOST_COLUMNS = 10_000

/** What a program printed line by line: rows without a width. `height` are the terminal’s rows. */
export class Lines {
  /** The cursor, from 0. */
  r = 0
  c = 0
  readonly height: () => number
  private rows = [new Row()]
  /** Rows that were let go stand before it until many are: taking one moves no others. */
  private top = 0
  private pen = PLAIN
  private saved = { r: 0, c: 0 }

  constructor(height: () => number = () => 24) {
    this.height = height
  }

  /** How many rows there are. */
  get count(): number {
    return this.rows.length - this.top
  }

  apply(token: Token): void {
    if (token.t === 'text') this.put(token.s)
    else if (token.t === 'ctl') this.control(token.c)
    else if (token.t === 'esc') this.escape(token.c)
    else if (token.t === 'csi' && !token.priv && !token.mid)
      this.sequence(token.final, token.params)
  }

  /** Prints at the cursor. */
  put(text: string): void {
    this.c += this.row().write(this.c, text, this.pen)
  }

  lines(from = 0, to = this.count): Span[][] {
    return this.rows.slice(this.top + Math.max(from, 0), this.top + to).map((row) => row.spans())
  }

  /** A row from a column on, as the window gets it. */
  rowSpans(row: number, from = 0): Span[] {
    return this.rows[this.top + row]?.spans(from) ?? []
  }

  /** A row’s letters; empty for one that isn’t there. */
  rowText(row: number): string {
    return row < 0 ? '' : (this.rows[this.top + row]?.text() ?? '')
  }

  /** How much the rows hold: their letters, and each change of the pen as `run` more. */
  weight(run: number, from = 0, to = this.count): number {
    let weight = 0
    for (let row = from; row < to; row++) weight += this.rows[this.top + row]?.weight(run) ?? 0
    return weight
  }

  /** The cursor’s row up to the cursor. */
  beforeCursor(): string {
    return this.row().text(this.c)
  }

  /** The cursor stands on the last row, behind its words. */
  partial(): boolean {
    const { size } = this.row()
    return this.r === this.count - 1 && size > 0 && this.c >= size
  }

  /** Lets so many rows go from the top and gives their texts; the cursor stays on its row. */
  takeTop(count: number): string[] {
    const texts: string[] = []
    const end = Math.min(this.top + count, this.rows.length)
    for (; this.top < end; this.top++) {
      texts.push(this.rows[this.top]?.text() ?? '')
      this.rows[this.top] = GONE
    }
    if (this.top * 2 > this.rows.length) {
      this.rows.splice(0, this.top)
      this.top = 0
    }
    if (!this.count) this.rows.push(new Row())
    this.r = Math.max(this.r - texts.length, 0)
    this.saved.r = Math.max(this.saved.r - texts.length, 0)
    return texts
  }

  private control(control: string): void {
    if (control === '\r') this.c = 0
    else if (control === '\n') this.move(this.r + 1, this.c)
    else if (control === '\b') this.c = Math.max(this.c - 1, 0)
    else this.move(this.r, (Math.floor(this.c / 8) + 1) * 8)
  }

  private escape(letter: string): void {
    if (letter === '7') this.save()
    else if (letter === '8') this.move(this.saved.r, this.saved.c)
    else if (letter === 'D') this.move(this.r + 1, this.c)
    else if (letter === 'E') this.move(this.r + 1, 0)
    else if (letter === 'M') this.move(this.r - 1, this.c)
  }

  private sequence(final: string, params: readonly number[]): void {
    const { r, c } = this
    const n = params[0] || 1
    if (final === 'm') this.pen = sgr(this.pen, params)
    else if (final === 'A') this.move(r - n, c)
    else if (final === 'B') this.move(r + n, c)
    else if (final === 'C') this.move(r, c + n)
    else if (final === 'D') this.move(r, c - n)
    else if (final === 'E') this.move(r + n, 0)
    else if (final === 'F') this.move(r - n, 0)
    else if (final === 'G' || final === '`') this.move(r, n - 1)
    else if (final === 'd') this.move(this.screenTop() + n - 1, c)
    else if (final === 'H' || final === 'f') {
      this.move(this.screenTop() + n - 1, (params[1] || 1) - 1)
    } else if (final === 's') this.save()
    else if (final === 'u') this.move(this.saved.r, this.saved.c)
    else this.change(final, params)
  }

  private change(final: string, params: readonly number[]): void {
    const row = this.row()
    const n = params[0] || 1
    if (final === 'J') this.erase(params[0] ?? 0)
    else if (final === 'K') eraseInRow(row, this.c, params[0] ?? 0)
    else if (final === 'X') row.blank(this.c, this.c + n)
    else if (final === 'P') row.remove(this.c, n)
    else if (final === '@') row.insert(this.c, Math.min(n, MOST_COLUMNS - row.size))
  }

  private erase(how: number): void {
    if (how === 0) {
      this.row().cut(this.c)
      this.rows.length = this.top + this.r + 1
    } else if (how === 1) {
      for (let row = 0; row < this.r; row++) this.rows[this.top + row]?.cut(0)
      eraseInRow(this.row(), this.c, how)
    } else {
      this.rows = [new Row()]
      this.top = 0
      this.r = 0
      this.c = 0
    }
  }

  /** Rows that are reached are made. */
  private move(row: number, column: number): void {
    this.r = Math.min(Math.max(row, 0), this.count - 1 + this.height())
    while (this.count <= this.r) this.rows.push(new Row())
    this.c = Math.min(Math.max(column, 0), Math.max(this.row().size, MOST_COLUMNS - 1))
  }

  private save(): void {
    this.saved = { r: this.r, c: this.c }
  }

  /** The first row that the program believes to be on its screen. */
  private screenTop(): number {
    return Math.max(this.count - this.height(), 0)
  }

  private row(): Row {
    return this.rows[this.top + this.r] ?? new Row()
  }
}

/** Stands in place of a row that was let go. */
const GONE = new Row()

function eraseInRow(row: Row, column: number, how: number): void {
  if (how === 0) row.cut(column)
  else if (how === 1) row.blank(0, column + 1)
  else row.cut(0)
}
