import type { BinaryExpression, LogicalExpression, UnaryExpression } from 'acorn'
import type { Comparison } from '../../graph.ts'
import type { CallExpression, Written } from '../context.ts'
import { isPrimitive } from '../primitives.ts'
import { calleeName, isAfterCall, methodOf } from '../syntax.ts'

/*
 * A program computes on nothing itself: each refusal shows how to write it with compute instead.
 */

export const OPERATORS: readonly string[] = [
  '===',
  '!==',
  '>',
  '>=',
  '<',
  '<=',
] satisfies Comparison[]

const ONLY_NAMES = 'the program has only its names, params and results'

/** What is wrong with an expression that is no value, as far as its kind alone tells. */
export function valueRefusal(expression: Written): string {
  switch (expression.type) {
    case 'CallExpression':
      return callRefusal(expression)
    case 'UnaryExpression':
      return unaryRefusal(expression)
    case 'BinaryExpression':
      return binaryRefusal(expression)
    case 'LogicalExpression':
      return logicalRefusal(expression)
    case 'ConditionalExpression':
      return '?: chooses between values, which happens only with if and else or in compute: write compute((test, a, b) => (test ? a : b), test, a, b)'
    case 'ArrowFunctionExpression':
    case 'FunctionExpression':
      return 'A function is allowed only as the first argument of compute: write compute((value) => …, value)'
    case 'ChainExpression':
      return '?. is not allowed: write . instead, as in (await read).text'
    case 'AssignmentExpression':
    case 'UpdateExpression':
      return 'Changing a value is not allowed: give the new value its own name with const'
    case 'SequenceExpression':
      return 'A comma between values is not allowed: write one value'
    case 'TaggedTemplateExpression':
      return 'A tagged template computes on its text, which happens only in compute: write a plain template string'
    case 'NewExpression':
      return 'new makes a value, which happens only in compute: write compute(() => new Date().toISOString())'
    case 'ThisExpression':
      return `this is not allowed: ${ONLY_NAMES}`
    case 'SpreadElement':
      return 'Spreading with ... is not allowed: write each item or field out'
    case 'ClassExpression':
      return 'A class is not allowed: write each step as const name = call(…), llm(…) or another step'
    case 'ImportExpression':
      return 'import is not allowed: a plugin function is reached with call(…)'
    case 'MetaProperty':
      return `${expression.meta.name}.${expression.property.name} is not allowed: ${ONLY_NAMES}`
    default:
      return `${expression.type} is not allowed here: write a value, a name, or await name`
  }
}

export const NO_SUPER = `super is not allowed: ${ONLY_NAMES}`

function callRefusal(call: CallExpression): string {
  const name = calleeName(call)
  if (isAfterCall(call) || isPrimitive(name ?? '')) {
    const word = isAfterCall(call) ? 'call' : name
    return `A step inside another is not allowed: give it a name, as in const name = ${word}(…), and use await name here`
  }
  if (name === 'param') {
    return "param is written only as const name = param('name', { … }) at the top level"
  }
  if (name === 'out') return 'out is a statement of its own: write out(value) on its own line'
  if (name === 'when') {
    return "when is a statement of its own, at the top: write when({ every: '1h' }) on the first line"
  }
  const method = methodOf(call)
  const [what, written] =
    method === undefined
      ? [name ?? 'a function', `${name ?? 'f'}(value)`]
      : [method, `value.${method}(…)`]
  return `Calling ${what} computes on a value, which happens only in compute: write compute((value) => ${written}, value)`
}

function unaryRefusal({ operator }: UnaryExpression): string {
  return operator === '!'
    ? '! computes on a value, which happens only in the condition of an if or in compute: write compute((value) => !value, value)'
    : `${operator} computes on a value, which happens only in compute: write compute((value) => ${operator} value, value)`
}

function binaryRefusal({ operator }: BinaryExpression): string {
  if (operator === '==') return '== is not allowed: write ==='
  if (operator === '!=') return '!= is not allowed: write !=='
  const fix = `write compute((a, b) => a ${operator} b, a, b)`
  if (operator === '+') {
    return `+ computes on values, which happens only in compute: join text with a template string, or ${fix}`
  }
  return OPERATORS.includes(operator)
    ? `${operator} compares values, which happens only in the condition of an if or in compute: ${fix}`
    : `${operator} computes on values, which happens only in compute: ${fix}`
}

function logicalRefusal({ operator }: LogicalExpression): string {
  return `${operator} chooses between values, which happens only in the condition of an if or in compute: write compute((a, b) => a ${operator} b, a, b)`
}
