import type { GraphValue, Named } from '../graph.ts'

/** What a value is, when the program itself says it; undefined when only a run can tell. */
export function writtenIn(
  value: GraphValue,
): { value: string | number | boolean | null } | undefined {
  if (value.kind === 'literal') return { value: value.value }
  if (value.kind !== 'text') return undefined
  const parts = value.parts.map(writtenIn)
  return parts.includes(undefined)
    ? undefined
    : { value: parts.map((part) => String(part?.value ?? '')).join('') }
}

/** Those of a call’s args that the program itself says. */
export function writtenArgs(args: Named<GraphValue>): Named<unknown> {
  return Object.fromEntries(
    Object.entries(args).flatMap(([name, arg]) => {
      const literal = writtenIn(arg)
      return literal ? [[name, literal.value]] : []
    }),
  )
}
