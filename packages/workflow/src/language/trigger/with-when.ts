import type { Program, VariableDeclarator } from 'acorn'
import { badInput } from '#packages/contracts'
import type { Statement } from '../context.ts'
import { parsed } from '../parse.ts'
import { takenAsNamed } from '../syntax.ts'
import { namesUsedIn, nodesIn } from '../tree.ts'
import { whenIn } from '../walk/when-of.ts'

/** A piece of a program, by its place, and what stands there instead. */
interface Edit {
  start: number
  end: number
  text: string
}

/**
 * The program with this when in the place of its own. Without one it starts by hand: what it read of
 * its start it reads of its input then. Throws a 400 for what is no JavaScript.
 */
export function withWhen(source: string, when?: string): string {
  const tree = parsed(source)
  if ('message' in tree) {
    throw badInput('The program can’t be read, so what starts it can’t be changed here.', {
      fix: 'Mend the program first.',
      detail: tree.message,
    })
  }
  const [first, ...others] = (tree.body as Statement[]).filter(whenIn)
  if (!first) return when ? `${when};\n${source}` : source

  const { start, end } = whenIn(first) ?? first
  const replaced = when ? [{ start, end, text: when }] : withoutWhen(source, tree, first)
  const edits = [...replaced, ...others.flatMap((each) => withoutWhen(source, tree, each))]
  return edits
    .sort((one, other) => other.start - one.start)
    .reduce(
      (text, { start, end, text: instead }) => text.slice(0, start) + instead + text.slice(end),
      source,
    )
}

/** Takes out a statement that is a when, and has what it named read the input. */
function withoutWhen(source: string, tree: Program, statement: Statement): Edit[] {
  const { start, end } = statement
  const [declarator] = statement.type === 'VariableDeclaration' ? statement.declarations : []
  const fields = fieldsTaken(tree, declarator)
  if (fields.length > 0) {
    const text = fields.map((field) => `const ${field} = input.${field}`).join('\n')
    return [{ start, end, text }]
  }
  const [rest = ''] = /^[ \t]*\n?/.exec(source.slice(end)) ?? []
  return [{ start, end: end + rest.length, text: '' }, ...awaitsOf(tree, declarator)]
}

/** The names of `const { items } = when(…)` that the program uses. */
function fieldsTaken(tree: Program, declarator: VariableDeclarator | undefined): string[] {
  if (declarator?.id.type !== 'ObjectPattern') return []
  const used = namesUsedIn(tree)
  return declarator.id.properties
    .flatMap((entry) => takenAsNamed(entry)?.name ?? [])
    .filter((name) => used.has(name))
}

/** Each `await started` of `const started = when(…)`. */
function awaitsOf(tree: Program, declarator: VariableDeclarator | undefined): Edit[] {
  if (declarator?.id.type !== 'Identifier') return []
  const { name } = declarator.id
  return [...nodesIn(tree)].flatMap((node) => {
    const isIt =
      node.type === 'AwaitExpression' &&
      node.argument.type === 'Identifier' &&
      node.argument.name === name
    return isIt ? [{ start: node.start, end: node.end, text: 'input' }] : []
  })
}
