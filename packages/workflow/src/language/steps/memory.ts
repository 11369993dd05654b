/*
 * Compiles `remember` and `recall`, which save a value under a key and read it back with an
 * optional default. Both get their key from memoryKey, which wants text fixed at compile time,
 * while the value and the default may be any value that readValue accepts. The key is read before
 * the other arguments are checked, so its problems are reported even when those are wrong too.
 */
import type { NodeBody } from '../../graph.ts'
import type { CallExpression, CompileContext, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { entries } from '../values/entries.ts'
import { readValue } from '../values/read-value.ts'
import { fixedString } from './fixed-string.ts'

/**
 * Examples shown in messages, whose keys also serve as the step names memoryKey accepts.
 */
const SHAPES = {
  remember: "remember('seen', value)",
  recall: "recall('seen', { default: [] })",
}

export function rememberBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'remember' }> | undefined {
  const key = memoryKey(context, call, where, 'remember')
  const [, written, ...more] = call.arguments
  // A spread would hide how many values there are, so it is refused just as a missing or an extra
  // value is.
  if (!written || written.type === 'SpreadElement' || more.length > 0) {
    const fix = "write remember('seen', await next)"
    return report(context, call, `remember takes a key and one value: ${fix}`)
  }
  const value = readValue(context, written, where)
  return key !== undefined && value ? { kind: 'remember', key, value } : undefined
}

export function recallBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'recall' }> | undefined {
  const key = memoryKey(context, call, where, 'recall')
  const [, options, ...more] = call.arguments
  if (more.length > 0) {
    const fix = `write ${SHAPES.recall}`
    return report(context, call, `recall takes a key and, if you like, its default: ${fix}`)
  }
  // Without a second argument the fallback is null, which the node carries as having no default.
  if (!options) return key === undefined ? undefined : { kind: 'recall', key, fallback: null }
  if (options.type !== 'ObjectExpression') {
    const fix = `write ${SHAPES.recall}`
    return report(context, options, `recall's second argument is { default: … }: ${fix}`)
  }
  const properties = entries(context, options)
  if (!properties) return undefined
  // Stops at the first unknown option, so the default isn't read in that case.
  for (const [name, { key: node }] of properties) {
    if (name === 'default') continue
    return report(context, node, `recall has no option ${name}: its one option is default`)
  }
  const defaultNode = properties.get('default')?.value
  // An empty object acts like no second argument and gives null. A default that was written but
  // couldn't be read gives undefined, and the node is refused.
  const fallback = defaultNode ? readValue(context, defaultNode, where) : null
  return key === undefined || fallback === undefined ? undefined : { kind: 'recall', key, fallback }
}

function memoryKey(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
  step: keyof typeof SHAPES,
): string | undefined {
  const [written] = call.arguments
  const shape = SHAPES[step]
  if (!written || written.type === 'SpreadElement') {
    return report(context, call, `${step} takes a key first: write ${shape}`)
  }
  // The key is trimmed before use, so ' seen ' and 'seen' name the same memory in both steps.
  const key = fixedString(written, where)?.trim()
  // Undefined means the key isn't fixed text, for example a value from the run; a blank key is a
  // separate case below.
  if (key === undefined) {
    return report(context, written, `What is remembered is named by a plain string: write ${shape}`)
  }
  if (key !== '') return key
  return report(context, written, `The key is empty: name what is remembered, as in ${shape}`)
}
