import type {
  ExpressionStatement,
  ForOfStatement,
  IfStatement,
  ObjectPattern,
  Super,
  VariableDeclaration,
  VariableDeclarator,
} from 'acorn'
import type { GraphLoop } from '../../graph.ts'
import type {
  CallExpression,
  CompileContext,
  Expression,
  Node,
  Statement,
  WalkPosition,
} from '../context.ts'
import { hasRoom } from '../has-room.ts'
import { blockOf, loopId, statementsOf } from '../names/scope.ts'
import { placeOf, report } from '../report.ts'
import { paramOf } from '../steps/param-of.ts'
import { isCallOf, isNodeMaking, takenAsNamed } from '../syntax.ts'
import { conditionOf } from '../values/conditions.ts'
import { listOf, readValue } from '../values/read-value.ts'
import { eachOf } from './each-of.ts'
import { makeNode, refuseTrailing } from './make-node.ts'
import { NOTHING, statementRefusal } from './refused.ts'
import { whenOf } from './when-of.ts'

/** The fields of the run’s input that a const may take by name. */
const INPUT_FIELDS = ['item', 'items', 'by', 'at']

/**
 * Turns statements into the steps, loops, params, outs and triggers of the graph. It goes on after
 * every problem, so that one compile tells them all.
 */
export function walk(
  context: CompileContext,
  statements: readonly Statement[],
  where: WalkPosition,
): void {
  for (const statement of statements) {
    switch (statement.type) {
      case 'EmptyStatement':
        break
      case 'VariableDeclaration':
        declaration(context, statement, where)
        break
      case 'ExpressionStatement':
        expressionStatement(context, statement, where)
        break
      case 'IfStatement':
        ifStatement(context, statement, where)
        break
      case 'ForOfStatement':
        forOf(context, statement, where)
        break
      default:
        report(context, statement, statementRefusal(statement.type))
    }
  }
}

function declaration(context: CompileContext, statement: VariableDeclaration, where: WalkPosition) {
  const { kind, declarations } = statement
  if (kind !== 'const') {
    report(context, statement, `${kind} is not allowed: write const, and give each name only once`)
  }
  const [, second] = declarations
  if (second) {
    report(context, second, 'Declare one name per const: write const a = …; then const b = …;')
  }
  for (const declarator of declarations) declared(context, declarator, statement, where)
}

function declared(
  context: CompileContext,
  declarator: VariableDeclarator,
  statement: VariableDeclaration,
  where: WalkPosition,
): undefined {
  const { id: name, init: value } = declarator
  if (name.type === 'ObjectPattern' && isCallOf(value, 'when')) {
    takeInput(context, name)
    return whenOf(context, value, statement, where)
  }
  if (name.type !== 'Identifier') {
    const fix = 'write const read = …, then use (await read).field'
    return report(context, name, `Destructuring is not allowed: ${fix}`)
  }
  if (!value) {
    const fix = `write const ${name.name} = …`
    return report(context, declarator, `const ${name.name} needs a value: ${fix}`)
  }

  // A name that the first pass refused stands for the earlier one of that name, or for nothing.
  const at = placeOf(name)
  const meaning = where.block.names.get(name.name)
  const binding =
    meaning?.at.line === at.line && meaning.at.column === at.column ? meaning : undefined
  const holder = { name, owned: binding !== undefined }

  if (isCallOf(value, 'param')) return param(context, value, where, holder.owned)
  if (isCallOf(value, 'when')) return whenOf(context, value, statement, where)
  if (isNodeMaking(value)) return void makeNode(context, value, where, holder)
  if (isCallOf(value, 'each')) return eachOf(context, value, where, holder, walk)
  const read = refuseTrailing(context, value) ? undefined : readValue(context, value, where)
  if (binding?.kind === 'value') binding.value = read
}

/** `const { item, at } = when(…)`. */
function takeInput(context: CompileContext, pattern: ObjectPattern): undefined {
  const fields = pattern.properties.map(takenAsNamed)
  if (fields.includes(undefined)) {
    return report(context, pattern, 'Take the input as it is named: write const { item } = when(…)')
  }
  for (const field of fields) {
    if (!field || INPUT_FIELDS.includes(field.name)) continue
    const fix =
      context.owner === 'inbox'
        ? 'a rule is given item'
        : 'write const got = when(…), then (await got).items'
    report(context, field, `The input has no field ${field.name}: ${fix}`)
  }
}

function param(context: CompileContext, call: CallExpression, where: WalkPosition, owned: boolean) {
  if (!where.top) {
    const fix = 'move it out of the if or for, to the top'
    return report(context, call, `param is allowed only at the top level: ${fix}`)
  }
  const read = paramOf(context, call)
  if (read && owned) context.params.push(read)
}

function expressionStatement(
  context: CompileContext,
  statement: ExpressionStatement,
  where: WalkPosition,
): undefined {
  const { expression } = statement
  if (isCallOf(expression, 'out')) return out(context, expression, where)
  if (isCallOf(expression, 'when')) return whenOf(context, expression, statement, where)
  if (isCallOf(expression, 'param')) {
    const fix = "write const name = param('name', { description: '…' })"
    return report(context, expression, `param gives a value to a name: ${fix}`)
  }
  if (isNodeMaking(expression)) return void makeNode(context, expression, where)
  if (isCallOf(expression, 'each')) {
    const fix =
      'write const name = each(list, (item) => …), or for (const item of list) { … } when nothing is gathered'
    return report(context, expression, `each gathers what its function gives back: ${fix}`)
  }
  const awaited = rootOf(expression)
  if (awaited.type === 'AwaitExpression') {
    const root = rootOf(awaited.argument)
    const name = root.type === 'Identifier' ? root.name : 'name'
    const fix = `write .after(await ${name}) on the node that must wait for it`
    return report(context, statement, `await ${name} on its own orders nothing: ${fix}`)
  }
  const changed = changedBy(expression)
  if (changed) {
    const what =
      changed.type === 'Identifier'
        ? `Reassigning ${(changed as { name?: string }).name}`
        : 'Changing a value in place'
    const fix = 'give the new value its own name with const'
    return report(context, expression, `${what} is not allowed: ${fix}`)
  }
  if (!refuseTrailing(context, expression)) report(context, statement, NOTHING)
}

function changedBy(expression: Expression): Node | undefined {
  if (expression.type === 'AssignmentExpression') return expression.left
  return expression.type === 'UpdateExpression' ? expression.argument : undefined
}

/** What field reads begin with. */
function rootOf(expression: Expression): Expression | Super {
  let root: Expression | Super = expression
  while (root.type === 'MemberExpression') root = root.object
  return root
}

function out(context: CompileContext, call: CallExpression, where: WalkPosition): undefined {
  if (!where.top) {
    const fix = 'move it out of the if or for, to the end'
    return report(context, call, `out is allowed only at the top level: ${fix}`)
  }
  const [given, ...more] = call.arguments
  const at = placeOf(call)
  if (!given || more.length > 0) {
    context.outs.push({ at })
    return report(context, call, 'out takes one value: write out(await summary)')
  }
  context.outs.push({ value: readValue(context, given, where), at })
}

function forOf(context: CompileContext, statement: ForOfStatement, where: WalkPosition): void {
  const { left, right, body } = statement
  if (statement.await) {
    report(context, statement, 'for await is not allowed: write for (const item of list)')
  }
  const item = loopItemName(left)
  if (!item) {
    const fix = 'write for (const item of list)'
    report(context, left, `The item of a loop is declared with const: ${fix}`)
  }
  const over = listOf(context, right, where, 'A loop')

  const at = placeOf(statement)
  const id = loopId(statement)
  if (context.ids.has(id)) {
    const fix = 'put each loop on its own line'
    report(context, statement, `Two loops on line ${at.line} are both named ${id}: ${fix}`)
  }
  context.ids.set(id, at)

  const loop: GraphLoop = {
    id,
    item: item ?? 'item',
    over: over ?? { kind: 'list', items: [] },
    when: [...where.guards],
    loop: where.loop?.id ?? null,
    gives: null,
    at,
  }
  if (item && over && hasRoom(context, statement, where.guards)) context.loops.push(loop)
  const block = blockOf(context, body, where.block)
  walk(context, statementsOf(body), { block, guards: [], loop, top: false })
}

function loopItemName(left: ForOfStatement['left']): string | undefined {
  if (left.type !== 'VariableDeclaration' || left.kind !== 'const') return undefined
  const name = left.declarations[0]?.id
  return name?.type === 'Identifier' ? name.name : undefined
}

function ifStatement(context: CompileContext, statement: IfStatement, where: WalkPosition): void {
  // A refused test is reported already; the branches are read all the same.
  const condition = conditionOf(context, statement.test, where) ?? {
    kind: 'truthy',
    value: { kind: 'literal', value: true },
  }
  for (const [branch, holds] of [
    [statement.consequent, true],
    [statement.alternate, false],
  ] as const) {
    if (!branch) continue
    walk(context, statementsOf(branch), {
      ...where,
      block: blockOf(context, branch, where.block),
      guards: [...where.guards, { condition, holds }],
      top: false,
    })
  }
}
