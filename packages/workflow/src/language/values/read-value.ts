import type {
  ArrayExpression,
  AwaitExpression,
  Identifier,
  Literal,
  MemberExpression,
  Super,
  TemplateLiteral,
} from 'acorn'
import type { FieldPath, GraphValue, LiteralValue, ResultValue } from '../../graph.ts'
import type {
  Binding,
  CompileContext,
  Expression,
  Node,
  ObjectExpression,
  WalkPosition,
  Written,
} from '../context.ts'
import { hasRoom } from '../has-room.ts'
import { resolve } from '../names/scope.ts'
import { placeOf, report } from '../report.ts'
import { calleeName, isAfterCall, isCall, isPrimitiveCall } from '../syntax.ts'
import { listed } from '../words.ts'
import { chainParts } from './chain-parts.ts'
import { entries } from './entries.ts'
import { NO_SUPER, valueRefusal } from './refused-values.ts'

export const AWAIT_CALL = 'await is disallowed before a function call: use function(await value)'
const NULLISH =
  "?? chooses between awaited results, with a plain value last if you like: write (await kind) ?? (await read).kind ?? 'unknown', or compute((a, b) => a ?? b, a, b)"

/** The value of an expression; undefined after reporting why there is none. */
export function readValue(
  context: CompileContext,
  expression: Written,
  where: WalkPosition,
): GraphValue | undefined {
  switch (expression.type) {
    case 'Literal':
      return literal(context, expression)
    case 'TemplateLiteral':
      return text(context, expression, where)
    case 'ArrayExpression':
      return list(context, expression, where)
    case 'ObjectExpression':
      return recordValue(context, expression, where)
    case 'Identifier':
    case 'MemberExpression': {
      const value = member(context, expression, where)
      return value && hasRoom(context, expression, value) ? value : undefined
    }
    case 'AwaitExpression':
      return awaited(context, expression, where)
    case 'LogicalExpression':
      if (expression.operator === '??') return firstOf(context, expression, where)
      break
    case 'UnaryExpression': {
      const { operator, argument } = expression
      const negated = operator === '-' && argument.type === 'Literal' ? argument.value : undefined
      if (typeof negated === 'number') return { kind: 'literal', value: -negated }
    }
  }
  return report(context, expression, valueRefusal(expression))
}

/** The value of something gone over as a list; `whose` names it in the message (“A loop”). */
export function listOf(
  context: CompileContext,
  expression: Written,
  where: WalkPosition,
  whose: string,
): GraphValue | undefined {
  const value = readValue(context, expression, where)
  switch (value?.kind) {
    case undefined:
    case 'list':
    case 'result':
    case 'item':
      return value
    case 'param': {
      const param = context.params.find(({ name }) => name === value.name)
      if (value.path.length > 0 || param?.list !== false) return value
      const fix = 'add list: true to its options'
      return report(context, expression, `The param ${value.name} is not a list: ${fix}`)
    }
    default: {
      const lists = 'a list param, a literal array, or an awaited result such as (await read).items'
      return report(context, expression, `${whose} goes over a list: ${lists}`)
    }
  }
}

function literal(context: CompileContext, expression: Literal): LiteralValue | undefined {
  const { value, regex, bigint } = expression
  if (regex) {
    const where = 'use it there'
    return report(
      context,
      expression,
      `A regular expression is a value only inside compute: ${where}`,
    )
  }
  if (bigint) return report(context, expression, 'A bigint is not a value here: write a number')
  return { kind: 'literal', value: value as LiteralValue['value'] }
}

function text(
  context: CompileContext,
  { quasis, expressions }: TemplateLiteral,
  where: WalkPosition,
): GraphValue | undefined {
  const texts = quasis.map(({ value }) => value.cooked ?? value.raw)
  const read = expressions.map((expression) => readValue(context, expression, where))
  if (read.includes(undefined)) return undefined

  const parts: GraphValue[] = []
  const add = (part: GraphValue) => {
    if (part.kind !== 'literal') return void parts.push(part)
    const last = parts.at(-1)
    if (last?.kind === 'literal') last.value = `${last.value}${part.value}`
    else if (part.value !== '') parts.push({ kind: 'literal', value: String(part.value) })
  }
  texts.forEach((piece, i) => {
    add({ kind: 'literal', value: piece })
    const value = read[i]
    if (value) add(value)
  })
  const [only = { kind: 'literal', value: '' }, ...more] = parts
  return only.kind === 'literal' && more.length === 0 ? only : { kind: 'text', parts }
}

function list(
  context: CompileContext,
  expression: ArrayExpression,
  where: WalkPosition,
): GraphValue | undefined {
  const items = expression.elements.map((element) => {
    if (element) return readValue(context, element, where)
    const fix = 'write a value there or remove the comma'
    return report(context, expression, `An empty place in a list is not allowed: ${fix}`)
  })
  return allRead(items) ? { kind: 'list', items } : undefined
}

function recordValue(
  context: CompileContext,
  expression: ObjectExpression,
  where: WalkPosition,
): GraphValue | undefined {
  const properties = entries(context, expression)
  if (!properties) return undefined
  const values = [...properties.values()].map(({ value }) => readValue(context, value, where))
  if (!allRead(values)) return undefined
  const fields = [...properties.keys()].map((key, i) => [key, values[i]] as const)
  return { kind: 'record', fields: Object.fromEntries(fields) as Record<string, GraphValue> }
}

function allRead(values: (GraphValue | undefined)[]): values is GraphValue[] {
  return !values.includes(undefined)
}

/** What a bare name is worth. */
function named(
  context: CompileContext,
  node: Node,
  name: string,
  binding: Binding,
): GraphValue | undefined {
  switch (binding.kind) {
    case 'node': {
      const fix = `write await ${name}`
      return report(context, node, `${name} is a node, so its result is used with await: ${fix}`)
    }
    case 'param':
      return { kind: 'param', name: binding.name, path: [] }
    case 'item':
      return { kind: 'item', loop: binding.loop, path: [] }
    case 'value': {
      if (binding.value !== 'pending') return binding.value
      const fix = `move const ${name} = … above line ${placeOf(node).line}`
      return report(context, node, `${name} is used before it is declared: ${fix}`)
    }
  }
}

/** A name, or a field of something. */
function member(
  context: CompileContext,
  expression: Identifier | MemberExpression,
  where: WalkPosition,
): GraphValue | undefined {
  const { root, path } = peel(context, expression)
  if (!path) return undefined
  if (root.type === 'Super') return report(context, root, NO_SUPER)
  if (root.type !== 'Identifier') {
    const value = readValue(context, root, where)
    return value && extend(context, expression, value, path, 'This value', where)
  }
  const { name } = root
  const binding = resolve(context, where.block, root, name)
  if (binding?.kind === 'node' && path.length > 0) {
    const fix = `write (await ${name})${dotted(path)}`
    return report(context, expression, `Reading ${path.join('.')} of ${name} needs await: ${fix}`)
  }
  const value = binding && named(context, root, name, binding)
  return value && extend(context, expression, value, path, name, where)
}

function awaited(
  context: CompileContext,
  expression: AwaitExpression,
  where: WalkPosition,
): GraphValue | undefined {
  const { root, path } = peel(context, expression.argument)
  if (!path) return undefined
  if (root.type === 'Super') return report(context, root, NO_SUPER)
  if (isCall(root)) {
    const makes =
      isPrimitiveCall(root) ||
      isAfterCall(root) ||
      ['param', 'out'].includes(calleeName(root) ?? '')
    return makes
      ? report(context, expression, AWAIT_CALL)
      : report(context, root, valueRefusal(root))
  }
  if (root.type === 'AwaitExpression') {
    const value = awaited(context, root, where)
    return value && extend(context, expression, value, path, 'This result', where)
  }
  if (root.type !== 'Identifier') {
    if (!readValue(context, root, where)) return undefined
    const fix = 'write await name, where name is a node'
    return report(context, expression, `await is only for the result of a node: ${fix}`)
  }

  const { name } = root
  const binding = resolve(context, where.block, root, name)
  if (!binding) return undefined
  if (binding.kind === 'node') {
    return readAt(context, expression, { kind: 'result', node: binding.id, path }, where)
  }
  const kind = { param: 'a param', item: 'the item of a loop', value: 'a value, not a node' }
  const fix = `write ${name}${dotted(path)}`
  return report(
    context,
    expression,
    `${name} is ${kind[binding.kind]}, so it needs no await: ${fix}`,
  )
}

function firstOf(
  context: CompileContext,
  expression: Expression,
  where: WalkPosition,
): GraphValue | undefined {
  const parts = chainParts(expression, '??')
  const values = parts.map((part, i) => {
    const value = readValue(context, part, where)
    if (!value || value.kind === 'result') return value
    const last = i === parts.length - 1
    return value.kind === 'literal' && last ? value : report(context, part, NULLISH)
  })
  const read = values.filter((value) => value !== undefined)
  return read.length === values.length ? { kind: 'first', values: read } : undefined
}

/** A chain of field reads: what it begins with, and its path unless a step was refused. */
function peel(context: CompileContext, expression: Expression) {
  const steps: (string | undefined)[] = []
  let root: Expression | Super = expression
  while (root.type === 'MemberExpression') {
    steps.unshift(stepOf(context, root))
    root = root.object
  }
  const path = steps.filter((step) => step !== undefined)
  return { root, path: path.length === steps.length ? path : undefined }
}

function stepOf(
  context: CompileContext,
  { property, computed }: MemberExpression,
): string | undefined {
  if (!computed && property.type === 'Identifier') return property.name
  if (property.type === 'Literal' && ['string', 'number'].includes(typeof property.value)) {
    return String(property.value)
  }
  const fix =
    'write the field as .name or ["name"], or use compute((value, key) => value[key], value, key)'
  return report(
    context,
    property,
    `Choosing a field by a computed name happens only in compute: ${fix}`,
  )
}

/** A value followed by a path; `name` stands for it in messages. */
function extend(
  context: CompileContext,
  node: Node,
  value: GraphValue,
  path: FieldPath,
  name: string,
  where: WalkPosition,
): GraphValue | undefined {
  const [step, ...rest] = path
  if (step === undefined) return value
  switch (value.kind) {
    case 'param':
    case 'item':
      return { ...value, path: [...value.path, ...path] }
    case 'result':
      return readAt(context, node, { ...value, path: [...value.path, ...path] }, where)
    case 'record': {
      const fields = Object.keys(value.fields)
      const field = fields.includes(step) ? value.fields[step] : undefined
      return field
        ? extend(context, node, field, rest, `${name}.${step}`, where)
        : report(context, node, `${name} has no field ${step}: its fields are ${listed(fields)}`)
    }
    case 'list': {
      const item = value.items[Number(step)]
      return item
        ? extend(context, node, item, rest, `${name}[${step}]`, where)
        : report(context, node, `${name} has no item ${step}: it holds ${value.items.length}`)
    }
    default: {
      const what = value.kind === 'text' ? 'text' : 'a plain value'
      const fix = 'read fields from results, params and items'
      return report(context, node, `${name} is ${what}, which has no field ${step}: ${fix}`)
    }
  }
}

/** Gives the value back, and notes which field of a result it reads. */
function readAt(
  context: CompileContext,
  node: Node,
  value: ResultValue,
  { guards, loop }: WalkPosition,
): ResultValue {
  if (value.path.length > 0) {
    const at = placeOf(node)
    context.reads.push({ node: value.node, path: value.path, at, guards, loop: loop?.id ?? null })
  }
  return value
}

function dotted(path: FieldPath): string {
  return path.map((step) => `.${step}`).join('')
}
