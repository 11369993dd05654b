import { notBuilt } from '../../not-built.ts'
import type { BlocksOptions, PromptBlock, SessionBlocks } from '../../types/blocks.ts'
import type { BytesSince, Span } from '../../types/terminal.ts'

/**
 * Cuts a session’s output into blocks: each line that was typed, with what the program printed for it.
 * A going block’s `out` is built when `since` asks for it.
 */
export class Blocks implements SessionBlocks {
  list: PromptBlock[] = []
  rev = 0
  epoch = 0
  cwd: string | undefined
  waiting: 'main' | 'more' | undefined
  mainMark = ''
  moreMark = ''
  endedOnScreen: { n: number; lines: Span[][] } | undefined
  readonly options: BlocksOptions

  constructor(options: BlocksOptions) {
    this.options = options
    notBuilt('a session’s blocks')
  }

  sent(line: string): PromptBlock | undefined {
    return notBuilt('a line that was typed', line)
  }

  sentHidden(line: string, done: (lines: string[], ms: number) => void): void {
    notBuilt('the engine’s own line', line, done)
  }

  feed(chunk: string): void {
    notBuilt('output in blocks', chunk)
  }

  ended(code?: number): void {
    notBuilt('a program’s end', code)
  }

  say(line: string): void {
    notBuilt('a line of the card’s own', line)
  }

  begin(input: string): PromptBlock {
    return notBuilt('the block of a program that runs once', input)
  }

  asking(on: boolean): void {
    notBuilt('a program that asks', on)
  }

  clear(): void {
    notBuilt('a cleared card')
  }

  forgetScreen(): void {
    notBuilt('a screen that is let go')
  }

  rawSince(count?: number): BytesSince | undefined {
    return notBuilt('the bytes of a program’s screen', count)
  }

  since(rev: number, epoch: number): PromptBlock[] {
    return notBuilt('the blocks that changed', rev, epoch)
  }

  screenLines(): Span[][] {
    return notBuilt('the lines of a program’s screen')
  }

  resize(rows: number, cols: number): void {
    notBuilt('the size of a program’s screen', rows, cols)
  }

  touch(block: PromptBlock): void {
    notBuilt('a block that was changed', block)
  }

  goingNow(): PromptBlock | undefined {
    return notBuilt('the going block')
  }

  hiddenGoing(): boolean {
    return notBuilt('whether the engine’s own line goes')
  }

  partial(): boolean {
    return notBuilt('a line left open')
  }

  openLine(): string {
    return notBuilt('the words of a line left open')
  }
}
