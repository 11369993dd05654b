/*
 * Turns a `compute` call into a node holding the arrow function's source text and the values to
 * pass it. Once the first argument is known to be an arrow function, the parameters, the purity
 * check, the values and their count are all gone through before the result is refused, so one pass
 * can report several mistakes.
 */
import type { NodeBody } from '../../graph.ts'
import type { CallExpression, CompileContext, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { readValue } from '../values/read-value.ts'
import { counted } from '../words.ts'
import { checkPure } from './pure.ts'

/** `compute((a, b) => …, a, b)`: the function’s own text, and a value for each parameter. */
export function computeBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'compute' }> | undefined {
  const [given, ...written] = call.arguments
  if (given?.type !== 'ArrowFunctionExpression') {
    const fix = 'write compute((value) => …, value)'
    return report(context, given ?? call, `compute's first argument is an arrow function: ${fix}`)
  }
  // The parameter loop and checkPure leave no result to test here, so a growing problem count is
  // how their refusals are noticed below.
  const before = context.problems.length
  for (const param of given.params) {
    if (param.type !== 'RestElement' && param.type !== 'AssignmentPattern') continue
    const fix = 'write (a, b) => …'
    const what = "compute's parameters take one value each, with no default and no ..."
    report(context, param, `${what}: ${fix}`)
  }
  checkPure(context, given)
  const args = written.map((value) =>
    value.type === 'SpreadElement'
      ? report(context, value, 'Spreading with ... is not allowed: write each value out')
      : readValue(context, value, where),
  )
  // A value that failed to read still holds its place in args, so it is not also reported as
  // missing. With (a, b) and one value, this compares 2 with 1.
  if (given.params.length !== args.length) {
    const takes = counted(given.params.length, 'parameter', 'parameters')
    const gets = counted(args.length, 'value', 'values')
    const fix = 'give one value for each parameter'
    report(context, call, `compute's function takes ${takes} but is given ${gets}: ${fix}`)
  }
  const read = args.filter((value) => value !== undefined)
  if (context.problems.length > before || read.length < args.length) return undefined
  // The slice runs from the arrow function's start to its end, leaving out the call around it and
  // the values after it.
  return { kind: 'compute', source: context.source.slice(given.start, given.end), args: read }
}
