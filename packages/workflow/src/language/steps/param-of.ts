import type { GraphParam, PlainValue } from '../../graph.ts'
import type { CallExpression, CompileContext, Expression, Written } from '../context.ts'
import { placeOf, report } from '../report.ts'
import { plainString } from '../syntax.ts'
import { entries } from '../values/entries.ts'

const OPTIONS = ['description', 'default', 'list']

/** What a param(…) declares. It reads the context’s params, and leaves adding to them to the walk. */
export function paramOf(context: CompileContext, call: CallExpression): GraphParam | undefined {
  const [named, given, ...more] = call.arguments
  const name = plainString(named)
  if (!named || !name?.trim()) {
    const fix = "write param('thread', { description: '…' })"
    return report(context, named ?? call, `A param's name is a string: ${fix}`)
  }
  const shape = `write param('${name}', { description: '…' })`
  if (more.length > 0) {
    return report(context, call, `param takes a name and one object of options: ${shape}`)
  }
  if (given?.type !== 'ObjectExpression') {
    return report(context, given ?? call, `The param ${name} needs its options: ${shape}`)
  }
  const properties = entries(context, given)
  if (!properties) return undefined

  const before = context.problems.length
  for (const [key, { key: node }] of properties) {
    if (OPTIONS.includes(key)) continue
    report(
      context,
      node,
      `param has no option ${key}: its options are description, default and list`,
    )
  }
  const list = listOption(context, properties.get('list')?.value)
  const descriptionNode = properties.get('description')?.value
  const description = plainString(descriptionNode)
  if (!descriptionNode) {
    const fix = "add description: 'what the person gives'"
    report(context, given, `The param ${name} needs a description: ${fix}`)
  } else if (!description?.trim()) {
    const fix = "write description: 'what the person gives'"
    report(context, descriptionNode, `The description of param ${name} is a plain string: ${fix}`)
  }
  const defaultNode = properties.get('default')?.value
  const fallback = defaultNode ? fallbackOf(context, defaultNode, name, list) : null

  const at = placeOf(call)
  const earlier = context.params.find((param) => param.name === name)
  if (earlier) {
    const lines = `at lines ${earlier.at.line} and ${at.line}`
    return report(context, named, `Two params are named ${name}, ${lines}: give each its own name`)
  }
  if (context.problems.length > before || !description || fallback === undefined) return undefined
  return { name, description, list, fallback, at }
}

function listOption(context: CompileContext, value: Expression | undefined): boolean {
  if (!value) return false
  if (value.type === 'Literal' && typeof value.value === 'boolean') return value.value
  report(context, value, 'list is true or false: write list: true')
  return false
}

function fallbackOf(
  context: CompileContext,
  value: Expression,
  name: string,
  list: boolean,
): GraphParam['fallback'] | undefined {
  const plain = `The default of param ${name} is a plain value: write a string, a number, a boolean, or a list of them`
  if (value.type === 'ArrayExpression') {
    if (!list) {
      const fix = 'write one value, or add list: true'
      const what = `The param ${name} is not a list, so its default is one value`
      return report(context, value, `${what}: ${fix}`)
    }
    const items = value.elements
      .map(literalOf)
      .filter((item) => item !== undefined && item !== null)
    return items.length === value.elements.length ? items : report(context, value, plain)
  }
  const literal = literalOf(value)
  if (literal === undefined) return report(context, value, plain)
  if (literal === null) {
    const fix = `leave default out to make ${name} required`
    return report(context, value, `A default of null is no default: ${fix}`)
  }
  if (!list) return literal
  const fix = `write default: [${JSON.stringify(literal)}]`
  return report(context, value, `The param ${name} is a list, so its default is a list: ${fix}`)
}

/** The value of a plain literal; undefined when it is none. */
function literalOf(written: Written | null): PlainValue | null | undefined {
  if (written?.type === 'UnaryExpression' && written.operator === '-') {
    const number = literalOf(written.argument)
    return typeof number === 'number' && written.argument.type === 'Literal' ? -number : undefined
  }
  if (written?.type !== 'Literal') return plainString(written)
  return written.regex || written.bigint ? undefined : (written.value as PlainValue | null)
}
