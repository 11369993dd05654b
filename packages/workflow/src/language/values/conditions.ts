import type { BinaryExpression } from 'acorn'
import { isFired } from '../../firing.ts'
import type { Comparison, GraphCondition, GraphValue, Guard } from '../../graph.ts'
import type { CompileContext, Expression, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { listed } from '../words.ts'
import { chainParts } from './chain-parts.ts'
import { readValue } from './read-value.ts'
import { OPERATORS } from './refused-values.ts'

/** An if’s test; undefined after reporting why it is none. */
export function conditionOf(
  context: CompileContext,
  test: Expression,
  where: WalkPosition,
): GraphCondition | undefined {
  if (test.type === 'LogicalExpression') {
    if (test.operator !== '??') return chain(context, test, test.operator, where)
    const fix = 'write a comparison, such as value !== null'
    return report(context, test, `?? is not allowed in a condition: ${fix}`)
  }
  if (test.type === 'UnaryExpression' && test.operator === '!') {
    const condition = conditionOf(context, test.argument, where)
    return condition && { kind: 'not', condition }
  }
  if (test.type === 'BinaryExpression' && OPERATORS.includes(test.operator)) {
    return comparison(context, test, where)
  }
  const value = readValue(context, test, where)
  return value && { kind: 'truthy', value }
}

function chain(
  context: CompileContext,
  test: Expression,
  operator: '&&' | '||',
  where: WalkPosition,
): GraphCondition | undefined {
  // A later part is reached only when those before it held, or with || when they failed.
  const guards: Guard[] = [...where.guards]
  const parts = chainParts(test, operator).map((part) => {
    const condition = conditionOf(context, part, { ...where, guards: [...guards] })
    if (condition) guards.push({ condition, holds: operator === '&&' })
    return condition
  })
  const conditions = parts.filter((part) => part !== undefined)
  if (conditions.length < parts.length) return undefined
  return { kind: operator === '&&' ? 'and' : 'or', conditions }
}

function comparison(
  context: CompileContext,
  test: BinaryExpression,
  where: WalkPosition,
): GraphCondition | undefined {
  if (test.left.type === 'PrivateIdentifier') {
    return report(context, test.left, 'A private name is not allowed')
  }
  const [left, right] = [test.left, test.right].map((side) => readValue(context, side, where))
  if (!left || !right) return undefined
  const never = neverFired(context, left, right) ?? neverFired(context, right, left)
  if (never !== undefined) report(context, test, never)
  return { kind: 'compare', left, operator: test.operator as Comparison, right }
}

/** Why `trigger.event` can’t be the text that it is compared with. */
function neverFired(
  { trigger }: CompileContext,
  fired: GraphValue,
  text: GraphValue,
): string | undefined {
  if (!isFired(fired) || text.kind !== 'literal' || typeof text.value !== 'string') return undefined
  const listens = trigger?.events?.map(({ origin, kind }) => `${origin}.${kind}`)
  if (!listens || listens.includes(text.value)) return undefined
  const names = listed([...new Set(listens)].map((name) => `'${name}'`))
  return `trigger.event is never '${text.value}': this program listens to ${names}`
}
