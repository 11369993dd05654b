import { Parser, type Program } from 'acorn'
import type { CompileProblem, Node } from './context.ts'
import { placeOf } from './report.ts'
import { children } from './tree.ts'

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

/** The readers call themselves for what is inside, and no program that people read nests so. */
const DEEPEST = 1000

/** The program’s tree, or why it can’t be read. */
export function parsed(source: string): Program | CompileProblem {
  const tree = parse(source)
  const deep = 'message' in tree ? undefined : beyond(tree, DEEPEST)
  if (!deep) return tree
  const fix = 'give its parts names of their own with const'
  return { at: placeOf(deep), message: `This nests too deeply to be read: ${fix}` }
}

function parse(source: string): Program | CompileProblem {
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
    const reason = error.message.replace(/\s*\(\d+:\d+\)$/, '')
    return {
      at: loc ? { line: loc.line, column: loc.column + 1 } : { line: 1, column: 1 },
      message: `This is not valid JavaScript (${reason}): fix the syntax here`,
    }
  }
}

/** The first syntax node with so many around it. */
function beyond(tree: Node, deepest: number): Node | undefined {
  let level = [tree]
  for (let depth = 0; depth < deepest && level.length > 0; depth += 1) {
    level = level.flatMap(children)
  }
  return level[0]
}
