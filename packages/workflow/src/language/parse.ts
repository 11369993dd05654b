import { Parser, type Program } from 'acorn'
import type { CompileProblem } from './context.ts'

/** What the parser does when it could go on after a fault; its types leave it out. */
interface Raising {
  raiseRecoverable(position: number, message: string): void
}
const { raiseRecoverable } = Parser.prototype as unknown as Raising

/** The compiler reports names given twice itself, with both places. */
const GIVEN_TWICE = /^Identifier '[^#'][^']*' has already been declared$/

class Lenient extends Parser {
  raiseRecoverable(position: number, message: string): void {
    if (!GIVEN_TWICE.test(message)) raiseRecoverable.call(this, position, message)
  }

  /** The function given to each awaits results without being async. */
  get canAwait(): boolean {
    return true
  }
}

/** The program’s tree, or why it is no JavaScript. */
export function parsed(source: string): Program | CompileProblem {
  try {
    return Lenient.parse(source, {
      ecmaVersion: 'latest',
      sourceType: 'module',
      allowAwaitOutsideFunction: true,
      allowReturnOutsideFunction: true,
      locations: true,
    })
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error
    const { loc } = error as SyntaxError & { loc?: { line: number; column: number } }
    const said = error.message.replace(/\s*\(\d+:\d+\)$/, '')
    return {
      at: loc ? { line: loc.line, column: loc.column + 1 } : { line: 1, column: 1 },
      message: `This is not valid JavaScript (${said}): fix the syntax here`,
    }
  }
}
