import { type GraphValue, type NodeBody, own } from '../../graph.ts'
import type { WorldFn, WorldParam } from '../../run/types.ts'
import type { CallExpression, CompileContext, Property, WalkPosition } from '../context.ts'
import { nearest } from '../names/nearness.ts'
import { report } from '../report.ts'
import { plainString } from '../syntax.ts'
import { entries } from '../values/entries.ts'
import { readValue } from '../values/read-value.ts'
import { either } from '../words.ts'

type CallBody = Extract<NodeBody, { kind: 'call' }>

/** `call('<function>', { <param>: <value>, … })`, checked against what the function declares. */
export function callBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): CallBody | undefined {
  const [named, given, ...more] = call.arguments
  if (!named || more.length > 0) {
    const shape = "write call('github.get_issue', { owner: …, repo: …, number: … })"
    return report(context, call, `call takes a function's name and one object of args: ${shape}`)
  }
  const name = plainString(named)
  if (name === undefined) {
    const fix = "write call('github.get_issue', { … })"
    return report(context, named, `The function is named with a string: ${fix}`)
  }
  const fn = own(context.known.functions, name)
  if (!fn)
    report(context, named, `There is no function ${name}: ${nearestFunctions(context, name)}`)
  if (given && given.type !== 'ObjectExpression') {
    const fix = `write call('${name}', { name: value })`
    return report(context, given, `The args of a call are one object: ${fix}`)
  }

  const properties = given ? entries(context, given) : new Map<string, Property>()
  if (!properties) return undefined
  const args = [...properties].map(([key, property]) => {
    const value = readValue(context, property.value, where)
    if (fn && value) checkArg(context, { name, fn, key, property, value })
    return [key, value] as const
  })
  for (const [param, { optional }] of Object.entries(fn?.params ?? {})) {
    if (optional || properties.has(param)) continue
    const fix = `add ${param}: … to its args`
    report(context, given ?? call, `${name} needs the param ${param}: ${fix}`)
  }
  if (args.some(([, value]) => value === undefined)) return undefined
  return {
    kind: 'call',
    function: name,
    args: Object.fromEntries(args) as Record<string, GraphValue>,
  }
}

function nearestFunctions(context: CompileContext, name: string): string {
  const near = nearest(context, name, Object.keys(context.known.functions), 3)
  return near.length > 0
    ? `write one of the nearest, ${either(near)}`
    : 'write the name of a function that exists'
}

interface Arg {
  /** The function’s. */
  name: string
  fn: WorldFn
  key: string
  property: Property
  value: GraphValue
}

function checkArg(context: CompileContext, { name, fn, key, property, value }: Arg): void {
  const param = own(fn.params, key)
  if (param) {
    const problem = misfit(value, `${name} takes ${key} as`, param, key)
    if (problem) report(context, property.value, problem)
    return
  }
  report(context, property.key, noParam(name, fn, key))
}

function noParam(name: string, { params }: WorldFn, key: string): string {
  if (key === 'account') {
    const why = 'the run calls it through the account its sources are in, so take account out'
    return `${name} takes no account: ${why}`
  }
  const names = Object.keys(params)
  return names.length > 0
    ? `${name} has no param ${key}: write one of its params, ${either(names)}`
    : `${name} takes no params: remove ${key}`
}

/** Why a value can’t be what a param takes, as far as the program alone tells. */
function misfit(
  value: GraphValue,
  takes: string,
  { type, optional, oneOf }: WorldParam,
  key: string,
): string | undefined {
  if (type === 'any') return undefined
  const words = type === 'record' ? 'an object' : `a ${type}`
  switch (value.kind) {
    case 'literal': {
      if (value.value === null) {
        const fix = optional ? `leave ${key} out instead` : `write ${words}`
        return `${takes} ${words}, and null does not fit: ${fix}`
      }
      const json = JSON.stringify(value.value)
      const kind = typeof value.value
      if (kind !== type) return `${takes} ${words}, and ${json} is a ${kind}: write ${words}`
      if (!oneOf || oneOf.includes(String(value.value))) return undefined
      const allowed = either(oneOf.map((each) => JSON.stringify(each)))
      return `${takes} one of ${allowed}: write one of them in place of ${json}`
    }
    case 'text': {
      const fix = 'pass the value itself, without the template'
      return type === 'string'
        ? undefined
        : `${takes} ${words}, and a template string gives text: ${fix}`
    }
    case 'list':
    case 'record': {
      if (type === value.kind) return undefined
      const actual = value.kind === 'list' ? 'a list' : 'an object'
      const pass = { list: 'a list', record: 'one object' }[type as string] ?? `one ${type}`
      return `${takes} ${words}, and ${actual} does not fit: pass ${pass}`
    }
    default:
      return undefined
  }
}
