import type { GraphValue, NodeBody } from '../../graph.ts'
import type { CallExpression, CompileContext, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { entries } from '../values/entries.ts'
import { readValue } from '../values/read-value.ts'

/** A step that puts a first value somewhere, with options beside it. */
interface Placing {
  shape: string
  options: string[]
  /** Why the step takes no other option, after its name and the option’s. */
  has: string
}

const KEEP: Placing = {
  shape:
    "keep takes what to keep and, if you like, its title: write keep((await summary).text, { title: 'Top pick' })",
  options: ['title'],
  has: 'its one option is title',
}
const NOTIFY: Placing = {
  shape:
    // biome-ignore lint/suspicious/noTemplateCurlyInString: it shows a template as a program has it
    "notify takes one line for the person and, if you like, what to do, where and why: write notify(`Review ${item.title}`, { do: 'Review it', link: item.link, why: 'You were asked' })",
  options: ['do', 'link', 'why'],
  has: 'its options are do, link and why',
}
const FORYOU: Placing = {
  shape:
    "foryou takes the message and, if you like, why: write foryou(input.item, { why: 'A colleague asked you' })",
  options: ['why'],
  has: 'its one option is why',
}

export function keepBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'keep' }> | undefined {
  const read = placed(context, call, where, 'keep', KEEP)
  if (!read || refusedEmpty(context, call, read.value, 'keep needs its value')) return undefined
  return { kind: 'keep', value: read.value, title: read.option('title') }
}

export function notifyBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'notify' }> | undefined {
  const read = placed(context, call, where, 'notify', NOTIFY)
  if (!read || refusedEmpty(context, call, read.value, 'notify needs its line')) return undefined
  const { value: line, option } = read
  return { kind: 'notify', line, do: option('do'), link: option('link'), why: option('why') }
}

export function forYouBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'foryou' }> | undefined {
  if (!context.events) {
    const what =
      "foryou puts an Inbox message in the person's For You, and only an automation of Inbox, on a when({ event }), has one"
    const fix = 'in a space, keep it with keep, or tell the person with notify'
    return report(context, call, `${what}: ${fix}`)
  }
  const read = placed(context, call, where, 'foryou', FORYOU)
  if (!read) return undefined
  if (read.value.kind === 'literal') {
    const fix = 'give it input.item, or a message a read gave, not a value written in'
    return report(context, call.arguments[0] ?? call, `foryou needs the message: ${fix}`)
  }
  return { kind: 'foryou', item: read.value, why: read.option('why') }
}

function placed(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
  word: string,
  { shape, options, has }: Placing,
) {
  const [first, second, ...more] = call.arguments
  if (!first || first.type === 'SpreadElement' || more.length > 0) {
    return report(context, call, shape)
  }
  const value = readValue(context, first, where)
  if (second && second.type !== 'ObjectExpression') return report(context, second, shape)
  const properties = second ? entries(context, second) : undefined
  if (second && !properties) return undefined

  const read = new Map<string, GraphValue | undefined>()
  for (const [key, property] of properties ?? []) {
    if (options.includes(key)) read.set(key, readValue(context, property.value, where))
    else {
      read.set(key, undefined)
      report(context, property.key, `${word} has no option ${key}: ${has}`)
    }
  }
  if (!value || [...read.values()].includes(undefined)) return undefined
  return { value, option: (name: string) => read.get(name) ?? null }
}

function refusedEmpty(
  context: CompileContext,
  call: CallExpression,
  value: GraphValue,
  needs: string,
): boolean {
  if (value.kind !== 'literal' || (value.value !== null && value.value !== '')) return false
  const fix = 'give it a value from the run, not nothing'
  report(context, call.arguments[0] ?? call, `${needs}: ${fix}`)
  return true
}
