import type { BytesSince, CardScreen, KeptBytes, Span, Token } from '../../types/terminal.ts'
import { altScreen, bytesSince, keepMode, restartBytes } from './kept-bytes.ts'
import { Screen } from './screen.ts'
import { textOf } from './spans.ts'
import { Tokens } from './tokens.ts'

const SCROLLBACK = 1000
/** Of the stream, in letters; it is cut where a mark stands. */
const MOST_KEPT = 512 * 1024
const BETWEEN_MARKS = 64 * 1024

/** The Terminal’s screen, with what scrolled off it and the bytes that draw it again. */
export class TermScreen implements CardScreen {
  rev = 0
  gen = 0
  title = ''
  cwd: string | undefined
  readonly changed: () => void
  private rows: number
  private cols: number
  private main: Screen
  private alt: Screen | undefined
  private back: Span[][] = []
  private tokens = new Tokens()
  private raw = keptFrom(0)
  /** Where this start’s bytes began. */
  private from = 0
  /** Where the kept bytes can be cut, and what a window is sent in place of all before. */
  private marks: { at: number; head: string }[] = []

  constructor(rows: number, cols: number, changed: () => void = () => {}) {
    this.changed = changed
    this.rows = rows
    this.cols = cols
    this.main = this.mainScreen()
  }

  feed(chunk: string): void {
    const tokens = this.tokens.feed(chunk)
    const { src, starts, ends, used } = this.tokens
    let from = 0
    for (const [index, token] of tokens.entries()) {
      const start = starts[index] ?? 0
      const end = ends[index] ?? used
      if (!this.alt && clearsBack(token)) {
        restartBytes(this.raw, src.slice(from, start))
        from = start
        this.marks = []
        this.back = []
      }
      this.draw(token)
      keepMode(this.raw, token, src.slice(start, end))
      this.mark(token, this.raw.at + this.raw.text.length + end - from)
    }
    this.raw.text += src.slice(from, used)
    this.cutBytes()
    this.tell()
  }

  resize(rows: number, cols: number): void {
    this.rows = rows
    this.cols = cols
    this.main.resize(rows, cols)
    this.alt?.resize(rows, cols)
  }

  onAlt(): boolean {
    return this.alt !== undefined
  }

  lines(): Span[][] {
    const lines = this.screen().lines()
    return lines.slice(0, lines.findLastIndex((line) => textOf(line).trim()) + 1)
  }

  before(): string[] {
    return this.back.slice(-SCROLLBACK).map(textOf)
  }

  cursorText(): string {
    return this.screen().cursorText()
  }

  rawSince(count?: number): BytesSince {
    return bytesSince(this.raw, count)
  }

  printed(): boolean {
    return this.raw.at > this.from || this.raw.text !== ''
  }

  restart(): void {
    // One is skipped, so that a window at the last start’s end is told to begin anew.
    this.from = this.raw.at + this.raw.text.length + 1
    this.raw = keptFrom(this.from)
    this.marks = []
    this.tokens = new Tokens()
    this.back = []
    this.main = this.mainScreen()
    this.alt = undefined
    this.title = ''
    this.cwd = undefined
    this.gen++
    this.tell()
  }

  private screen(): Screen {
    return this.alt ?? this.main
  }

  private mainScreen(): Screen {
    const screen = new Screen(this.rows, this.cols)
    screen.off = (row) => {
      this.back.push(row)
      // Rarely, since each time moves a thousand rows.
      if (this.back.length >= 2 * SCROLLBACK) this.back = this.back.slice(-SCROLLBACK)
    }
    return screen
  }

  private draw(token: Token): void {
    const alt = altScreen(token)
    if (alt) this.alt = alt === 'on' ? new Screen(this.rows, this.cols) : undefined
    else if (token.t === 'osc') this.command(token.s)
    else this.screen().apply(token)
  }

  /** A title, or the folder that the shell is in. */
  private command(words: string): void {
    const title = /^[02];(.*)$/s.exec(words)?.[1]
    if (title !== undefined) this.title = title.trim()
    const path = /^7;file:\/\/[^/]*(\/.*)$/s.exec(words)?.[1]
    if (path !== undefined) this.cwd = decoded(path)
  }

  /**
   * Marks a place where the bytes can be cut: behind a line’s end, or anywhere in a program that prints none
   * for long. A program draws its screen once and then what changes, so the head draws what was there.
   */
  private mark(token: Token, at: number): void {
    const since = at - (this.marks.at(-1)?.at ?? this.raw.at)
    const lineEnd = token.t === 'ctl' && token.c === '\n'
    if (since < (lineEnd ? BETWEEN_MARKS : 2 * BETWEEN_MARKS)) return
    const modes = [...this.raw.modes.values()].join('')
    // The modes switch the alternate screen on, and move the cursor.
    const below = this.alt ? this.main.drawn() : ''
    this.marks.push({ at, head: below + modes + this.screen().drawn() })
  }

  private cutBytes(): void {
    const { raw, marks } = this
    const least = raw.at + raw.text.length - MOST_KEPT
    if (least <= raw.at) return
    const index = marks.findIndex(({ at }) => at >= least)
    const mark = marks[index]
    if (!mark) return
    raw.text = raw.text.slice(mark.at - raw.at)
    raw.at = mark.at
    raw.head = mark.head
    this.marks = marks.slice(index + 1)
  }

  private tell(): void {
    this.rev++
    this.changed()
  }
}

function keptFrom(at: number): KeptBytes {
  return { at, head: '', modes: new Map(), text: '' }
}

/** A clear that lets the scrollback go too. */
function clearsBack(token: Token): boolean {
  return token.t === 'csi' && token.final === 'J' && !token.priv && token.params[0] === 3
}

function decoded(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}
