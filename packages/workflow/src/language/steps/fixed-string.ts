/*
 * Resolves text that must be known when the program is compiled. fixedString accepts a string in
 * place or follows one identifier to a constant string, and leaves reporting to its caller.
 * judgementWords builds on it and adds the messages for words that aren't fixed or are blank.
 */
import type { CompileContext, Node, WalkPosition } from '../context.ts'
import { lookup } from '../names/scope.ts'
import { report } from '../report.ts'
import { plainString } from '../syntax.ts'

/** A plain string, or a const above that holds one; it never reports. */
export function fixedString(
  node: Node | null | undefined,
  { block }: Pick<WalkPosition, 'block'>,
): string | undefined {
  const text = plainString(node)
  if (text !== undefined || node?.type !== 'Identifier') return text
  const binding = lookup(block, (node as Node & { name: string }).name)
  const value = binding?.kind === 'value' ? binding.value : undefined
  // A binding to a value from the run, or to a list or record, is no fixed text. A literal can
  // also hold a number or null, so its type is checked next.
  if (typeof value !== 'object' || value.kind !== 'literal') return undefined
  return typeof value.value === 'string' ? value.value : undefined
}

/** The words of a judgement; `what` names them in messages. */
export function judgementWords(
  context: CompileContext,
  node: Node,
  where: WalkPosition,
  what: 'instructions' | 'each criterion',
): string | undefined {
  const words = fixedString(node, where)
  if (words === undefined) {
    const fix = `write ${what} as a plain string, and put the value from the run in state`
    return report(context, node, `The words of a judgement are fixed: ${fix}`)
  }
  // Trimming serves the blank check alone; the words are returned with their spacing as written.
  if (words.trim() !== '') return words
  return report(context, node, `${what} is empty: write it in plain words`)
}
