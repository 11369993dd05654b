import { badInput } from '#packages/contracts'
import type { WorkflowGraph } from '../graph.ts'

/** Refuses values that don’t fit the program’s params. */
export function checkValues(
  { params }: Pick<WorkflowGraph, 'params'>,
  values: Record<string, unknown>,
): void {
  const lacking = params.filter(
    ({ name, fallback }) => fallback === null && !Object.hasOwn(values, name),
  )
  const unknown = Object.keys(values).filter((name) => !params.some((param) => param.name === name))
  const problems = [
    ...lacking.map(
      ({ name, description }) =>
        `no value is given for ${name} (${description}), which has no default`,
    ),
    ...unknown.map((name) => `the program has no param ${name}`),
  ]
  if (problems.length > 0) throw badInput(`Nothing was run: ${problems.join('; ')}.`)
}
