import type { ForOfStatement, Identifier, VariableDeclarator } from 'acorn'
import { type GraphValue, INPUT } from '../../graph.ts'
import type { Binding, Block, CallExpression, CompileContext, Node, Statement } from '../context.ts'
import { isReserved } from '../primitives.ts'
import { placeOf, report } from '../report.ts'
import { isCallOf, isNodeMaking, plainString, takenAsNamed } from '../syntax.ts'
import { closeTo } from './nearness.ts'

/** A binding without its place, which is that of the declared name. */
type Unplaced<Kind> = Kind extends Binding ? Omit<Kind, 'at'> : never
type Meaning = Unplaced<Binding>

/**
 * The first pass: declares every name of the statements in the block, and opens and records the
 * blocks inside them. So a name is known, with its kind, wherever it is used.
 */
export function collect(
  context: CompileContext,
  statements: readonly Statement[],
  block: Block,
): void {
  for (const statement of statements) {
    if (statement.type === 'VariableDeclaration') {
      for (const declarator of statement.declarations) collectConst(context, declarator, block)
    } else if (statement.type === 'IfStatement') {
      const { consequent, alternate } = statement
      const then = open(context, consequent, block, 'if', statement)
      collect(context, statementsOf(consequent), then)
      if (!alternate) continue
      const otherwise = open(context, alternate, block, 'else', alternate)
      collect(context, statementsOf(alternate), otherwise)
    } else if (statement.type === 'ForOfStatement') {
      const { body, left } = statement
      const inside = open(context, body, block, 'for', statement)
      const item = left.type === 'VariableDeclaration' ? left.declarations[0]?.id : undefined
      if (item?.type === 'Identifier') {
        declare(context, inside, item, { kind: 'item', loop: loopId(statement) })
      }
      collect(context, statementsOf(body), inside)
    }
  }
}

/** What the name stands for in the block or in one around it. */
export function lookup(block: Block, name: string): Binding | undefined {
  for (let at: Block | undefined = block; at; at = at.outer) {
    const binding = at.names.get(name)
    if (binding) return binding
  }
  return undefined
}

/** What a name stands for where it is used; undefined after reporting why there is nothing. */
export function resolve(
  context: CompileContext,
  block: Block,
  node: Node,
  name: string,
): Binding | undefined {
  const binding = lookup(block, name)
  if (binding) return binding
  if (name === 'undefined') {
    return report(context, node, 'undefined is not a value here: write null')
  }
  if (name === 'input') return inputValue(node, [])
  if (name === 'trigger') return inputValue(node, ['trigger'])
  if (isReserved(name)) {
    const fix = `call it, as in const name = ${name}(…)`
    return report(context, node, `${name} is a step, not a value: ${fix}`)
  }
  const opened = context.names.get(name)?.block.opened
  if (opened) {
    const where = `inside the ${opened.by} at line ${opened.at.line}`
    const fix = `use ${name} inside that block, or declare it before the ${opened.by}`
    return report(
      context,
      node,
      `${name} is declared ${where}, and what a block declares stays in it: ${fix}`,
    )
  }
  const near = closeTo(context, name, visibleFrom(block))
  if (near === undefined) {
    const fix = 'declare it with const before using it'
    return report(context, node, `There is no name ${name}: ${fix}`)
  }
  context.offered.add(near)
  const fix = `write ${near}, or declare ${name} with const before using it`
  return report(context, node, `There is no name ${name}: ${fix}`)
}

/** The block’s statements, or the one statement itself. */
export function statementsOf(statement: Statement): Statement[] {
  return statement.type === 'BlockStatement' ? statement.body : [statement]
}

/** "for-<line>" */
export function loopId(loop: ForOfStatement): string {
  return `for-${placeOf(loop).line}`
}

/** The block that the first pass recorded for the node, else a new one inside `outer`. */
export function blockOf(context: CompileContext, node: Node, outer: Block): Block {
  return context.blocks.get(node) ?? { names: new Map(), outer }
}

function open(
  context: CompileContext,
  node: Node,
  outer: Block,
  by: NonNullable<Block['opened']>['by'],
  opener: Node,
): Block {
  const block: Block = { names: new Map(), outer, opened: { by, at: placeOf(opener) } }
  context.blocks.set(node, block)
  return block
}

function collectConst(context: CompileContext, declarator: VariableDeclarator, block: Block) {
  const { id: name, init: value } = declarator
  if (name.type === 'ObjectPattern' && isCallOf(value, 'when')) {
    for (const field of name.properties.flatMap((entry) => takenAsNamed(entry) ?? [])) {
      declare(context, block, field, { kind: 'value', value: readInput([field.name]) })
    }
  }
  if (name.type !== 'Identifier') return
  declare(context, block, name, meaningOf(name.name, value))
  if (isCallOf(value, 'each')) collectEach(context, value, name.name, block)
}

function meaningOf(name: string, value: VariableDeclarator['init']): Meaning {
  if (!value) return { kind: 'value', value: undefined }
  if (isCallOf(value, 'when')) return { kind: 'node', id: INPUT }
  if (isCallOf(value, 'param')) {
    return { kind: 'param', name: plainString(value.arguments[0]) ?? name }
  }
  if (isNodeMaking(value) || isCallOf(value, 'each')) return { kind: 'node', id: name }
  return { kind: 'value', value: 'pending' }
}

function collectEach(context: CompileContext, call: CallExpression, loop: string, block: Block) {
  const [, given] = call.arguments
  if (given?.type !== 'ArrowFunctionExpression') return
  const inside = open(context, given.body, block, 'each', call)
  const [item] = given.params
  if (item?.type === 'Identifier') declare(context, inside, item, { kind: 'item', loop })
  if (given.body.type === 'BlockStatement') collect(context, given.body.body, inside)
}

/** A name is given once in the whole program, whichever blocks see it. */
function declare(context: CompileContext, block: Block, node: Identifier, meaning: Meaning) {
  const { name } = node
  const at = placeOf(node)
  if (isReserved(name)) {
    return report(context, node, `${name} is the name of a step: give this const another name`)
  }
  const earlier = context.names.get(name)?.binding
  if (earlier) {
    const lines = `at lines ${earlier.at.line} and ${at.line}: give each its own name`
    return report(
      context,
      node,
      earlier.kind === 'node' && meaning.kind === 'node'
        ? `Two nodes are named ${name}, ${lines}`
        : `The name ${name} is given twice, ${lines}`,
    )
  }
  const binding: Binding = { ...meaning, at }
  block.names.set(name, binding)
  context.names.set(name, { binding, block })
  return undefined
}

function* visibleFrom(block: Block): Generator<string> {
  for (let at: Block | undefined = block; at; at = at.outer) yield* at.names.keys()
}

function inputValue(node: Node, path: string[]): Binding {
  return { kind: 'value', value: readInput(path), at: placeOf(node) }
}

function readInput(path: string[]): GraphValue {
  return { kind: 'result', node: INPUT, path }
}
