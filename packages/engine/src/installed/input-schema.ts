import { z } from 'zod'
import { isRecord } from '#packages/contracts'

/** Members of a JSON Schema that hold schemas by name. */
const NAMED = new Set(['properties', '$defs', 'definitions'])
/** Members that hold values, whatever they look like. */
const VALUES = new Set(['default', 'const', 'enum', 'examples'])

/**
 * The schema of a function’s input, as its extension declared it. It tells models of the fields and
 * takes any object: the extension checks its input itself, and to check it against a schema of
 * somebody else’s making could keep the engine busy for ever.
 */
export function inputSchema(declared: Record<string, unknown> | null): z.ZodType {
  const schema = toldBy(declared)
  schema._zod.run = z.looseObject({})._zod.run
  return schema
}

function toldBy(declared: Record<string, unknown> | null) {
  try {
    if (declared)
      return z.fromJSONSchema(tellable(declared) as Parameters<typeof z.fromJSONSchema>[0])
  } catch {
    // Not all of JSON Schema can be told.
  }
  return z.record(z.string(), z.unknown())
}

/**
 * Without what a few lines could make endless: references, and a type that is named again and
 * again. A pattern may be no pattern at all.
 */
function tellable(schema: unknown): unknown {
  if (Array.isArray(schema)) return schema.map(tellable)
  if (!isRecord(schema)) return schema
  if ('$ref' in schema) return {}
  if ('patternProperties' in schema) return { type: 'object' }
  const members = Object.entries(schema)
    .filter(([key]) => key !== 'pattern')
    .map(([key, value]) => {
      if (VALUES.has(key)) return [key, value]
      if (key === 'type' && Array.isArray(value)) return [key, [...new Set(value)]]
      if (!NAMED.has(key) || !isRecord(value)) return [key, tellable(value)]
      const schemas = Object.entries(value).map(([name, inner]) => [name, tellable(inner)])
      return [key, Object.fromEntries(schemas)]
    })
  return Object.fromEntries(members)
}
