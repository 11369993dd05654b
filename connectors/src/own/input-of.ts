import { isDeepStrictEqual } from 'node:util'
import { z } from 'zod'
import { isRecord } from '#packages/contracts'

/** Deeper than this anything goes. */
const DEEPEST = 12
const SAID_MOST = 300

type Node = Record<string, unknown>

/**
 * The schema that checks a tool’s input, from the tool’s own JSON Schema. It reads what tools use of
 * JSON Schema; what it doesn’t know lets anything through, since the server checks again.
 */
export function inputOf(schema: unknown): z.ZodType {
  const node = isRecord(schema) ? schema : {}
  if (node.type === 'object' || isRecord(node.properties)) return typeOf(node, 0)
  if (!Object.keys(node).length) return z.looseObject({})
  return z.object({ value: typeOf(node, 0) })
}

function typeOf(node: unknown, depth: number): z.ZodType {
  if (depth > DEEPEST || !isRecord(node)) return z.unknown()
  const type = bareType(node, depth)
  const { description } = node
  return typeof description === 'string' && description
    ? type.describe(description.slice(0, SAID_MOST))
    : type
}

function bareType(node: Node, depth: number): z.ZodType {
  if ('const' in node) return oneOf([node.const])
  if (isFilled(node.enum)) return oneOf(node.enum)
  const alternatives = isFilled(node.anyOf) ? node.anyOf : node.oneOf
  if (isFilled(alternatives)) return anyOf(alternatives, depth)
  if (isFilled(node.allOf) && node.allOf.length === 1) return typeOf(node.allOf[0], depth + 1)
  if (Array.isArray(node.type)) return ofTypes(node, node.type, depth)
  return ofType(node, depth)
}

function oneOf(values: unknown[]): z.ZodType {
  const plain = values.filter(
    (value) => value === null || ['string', 'number', 'boolean'].includes(typeof value),
  ) as (string | number | boolean | null)[]
  if (plain.length && plain.every((value) => typeof value === 'string')) {
    return plain.length > 1 ? z.enum(plain) : z.literal(plain)
  }
  if (plain.length) return z.literal(plain)
  return z.unknown().refine((given) => values.some((value) => isDeepStrictEqual(given, value)))
}

function anyOf(alternatives: unknown[], depth: number): z.ZodType {
  const others = alternatives.filter((one) => !(isRecord(one) && one.type === 'null'))
  const [first, ...rest] = others.map((one) => typeOf(one, depth + 1))
  if (!first) return z.null()
  const type = rest.length ? z.union([first, ...rest]) : first
  return others.length < alternatives.length ? type.nullable() : type
}

function ofTypes(node: Node, types: unknown[], depth: number): z.ZodType {
  const others = types.filter((type) => type !== 'null')
  const type = others.length === 1 ? ofType({ ...node, type: others[0] }, depth) : z.unknown()
  return others.length < types.length ? type.nullable() : type
}

function ofType(node: Node, depth: number): z.ZodType {
  switch (node.type) {
    case 'string':
      return within(z.string(), node.minLength, node.maxLength)
    case 'integer':
      return within(z.int(), node.minimum, node.maximum)
    case 'number':
      return within(z.number(), node.minimum, node.maximum)
    case 'boolean':
      return z.boolean()
    case 'null':
      return z.null()
    case 'array':
      return z.array(typeOf(node.items, depth + 1))
    case 'object':
      return objectOf(node, depth)
    default:
      return isRecord(node.properties) ? objectOf(node, depth) : z.unknown()
  }
}

function within<Type extends z.ZodString | z.ZodNumber>(type: Type, least: unknown, most: unknown) {
  const from = typeof least === 'number' ? (type.min(least) as Type) : type
  return typeof most === 'number' ? (from.max(most) as Type) : from
}

function objectOf({ properties, required, additionalProperties }: Node, depth: number): z.ZodType {
  const needed = new Set(Array.isArray(required) ? required : [])
  const shape = Object.fromEntries(
    Object.entries(isRecord(properties) ? properties : {}).map(([name, node]) => {
      const type = typeOf(node, depth + 1)
      return [name, needed.has(name) ? type : type.optional()]
    }),
  )
  return additionalProperties === false ? z.object(shape) : z.looseObject(shape)
}

function isFilled(value: unknown): value is unknown[] {
  return Array.isArray(value) && value.length > 0
}
