import type { z } from 'zod'
import { type FunctionDef, mayBeAbsent, present, type Tier } from '#packages/contracts'
import type { Registry } from '#packages/functions'
import type { ParamType, WorldFn, WorldParam } from '../run/types.ts'

/** A program calls no tools of agents. */
const TIERS: Tier[] = ['action', 'read']

/** Every compile asks for all functions, and most are the same as the last time. */
const worldFns = new WeakMap<FunctionDef, WorldFn>()

/** The functions of this moment, by name, as programs see them. */
export function functionsOf(registry: Pick<Registry, 'list'>): Record<string, WorldFn> {
  return Object.fromEntries(
    registry.list({ tier: TIERS }).map((fn) => {
      const worldFn = worldFns.get(fn) ?? worldFnOf(fn)
      worldFns.set(fn, worldFn)
      return [fn.name, worldFn]
    }),
  )
}

export function worldFnOf({
  input,
  output,
  effect,
}: Pick<FunctionDef, 'input' | 'output' | 'effect'>): WorldFn {
  return present({
    params: schemaFields(input) ?? {},
    changes: effect.some((each) => each !== 'reads'),
    output: output && worldOutput(output),
  })
}

/** A list that a function gives is read as its items. */
function worldOutput(schema: z.ZodType): WorldFn['output'] {
  return schemaKind(schema).type === 'list' ? { items: { type: 'list' } } : schemaFields(schema)
}

/** Undefined when it isn’t the schema of an object. */
function schemaFields(schema: z.ZodType): Record<string, WorldParam> | undefined {
  const def = innermost(schema)
  if (def.type !== 'object') return undefined
  return Object.fromEntries(
    Object.entries(def.shape).map(([name, field]) => [name, worldParam(field as z.ZodType)]),
  )
}

function worldParam(field: z.ZodType): WorldParam {
  const { type, oneOf } = schemaKind(field)
  return present({
    type,
    optional: mayBeAbsent(field) || undefined,
    description: field.description,
    oneOf,
  })
}

function schemaKind(schema: z.ZodType): Pick<WorldParam, 'type' | 'oneOf'> {
  const def = innermost(schema)
  switch (def.type) {
    case 'string':
    case 'template_literal':
      return { type: 'string' }
    case 'number':
    case 'bigint':
      return { type: 'number' }
    case 'boolean':
      return { type: 'boolean' }
    case 'enum':
      return { type: 'string', oneOf: Object.values(def.entries).map(String) }
    case 'literal':
      return literalKind(def.values)
    case 'array':
    case 'tuple':
    case 'set':
      return { type: 'list' }
    case 'object':
    case 'record':
    case 'map':
      return { type: 'record' }
    default:
      return { type: 'any' }
  }
}

function literalKind(values: readonly unknown[]): Pick<WorldParam, 'type' | 'oneOf'> {
  const texts = values.filter((value) => typeof value === 'string')
  if (texts.length > 0 && texts.length === values.length) return { type: 'string', oneOf: texts }
  const type: string = typeof values[0]
  return { type: type === 'number' || type === 'boolean' ? (type as ParamType) : 'any' }
}

/** What a schema takes, without what is wrapped around it. */
function innermost(schema: z.ZodType): z.core.$ZodTypes['_zod']['def'] {
  const { def } = (schema as unknown as z.core.$ZodTypes)._zod
  if (def.type === 'pipe') {
    // A preprocessed value may be anything at first: what it goes on to tells its type.
    const [first, next] = [def.in as z.ZodType, def.out as z.ZodType]
    return innermost(innermost(first).type === 'transform' ? next : first)
  }
  if ('innerType' in def && def.type !== 'promise') return innermost(def.innerType as z.ZodType)
  return def
}
