import type { z } from 'zod'
import { isRecord } from '#packages/contracts'

/**
 * The fields of an input that its schema would pass over in silence, by their paths. What a loose
 * schema takes, or one whose fields can’t be told, isn’t among them.
 */
export function unknownFields(schema: z.core.$ZodType, input: unknown): string[] {
  const { def } = (schema as z.core.$ZodTypes)._zod
  switch (def.type) {
    case 'object':
      return isRecord(input) ? unknownIn(def, input) : []
    case 'array':
      return Array.isArray(input)
        ? unique(input.flatMap((one) => unknownFields(def.element, one)))
        : []
    case 'record':
      return isRecord(input)
        ? unique(Object.values(input).flatMap((one) => unknownFields(def.valueType, one)))
        : []
    case 'union':
      return fewest(
        def.options.filter((option) => fits(option, input)),
        input,
      )
    case 'intersection': {
      const right = unknownFields(def.right, input)
      return unknownFields(def.left, input).filter((path) => right.includes(path))
    }
    // What it makes of the input before it looks at it, only it knows.
    case 'pipe':
      return unknownFields(def.in, input)
    case 'lazy':
      return unknownFields(def.getter(), input)
    default:
      return 'innerType' in def ? unknownFields(def.innerType, input) : []
  }
}

function unknownIn({ shape, catchall }: z.core.$ZodObjectDef, input: Record<string, unknown>) {
  return Object.entries(input).flatMap(([name, value]) => {
    const field = Object.hasOwn(shape, name) ? shape[name] : undefined
    if (field) return unknownFields(field, value).map((path) => `${name}.${path}`)
    return catchall || value === undefined ? [] : name
  })
}

/** Several kinds of one field may fit, and the one that knows most of it is meant. */
function fewest(options: readonly z.core.$ZodType[], input: unknown): string[] {
  const unknown = options.map((option) => unknownFields(option, input))
  return unknown.sort((a, b) => a.length - b.length)[0] ?? []
}

function fits(schema: z.core.$ZodType, input: unknown) {
  return (schema as z.ZodType).safeParse(input).success
}

const unique = (paths: string[]) => [...new Set(paths)]
