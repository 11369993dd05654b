import { type LineColumn, own, type Trigger } from '../../graph.ts'
import type { CompileContext, Entries, Expression, Property } from '../context.ts'
import { nearest } from '../names/nearness.ts'
import { report } from '../report.ts'
import { plainString } from '../syntax.ts'
import { either, listed } from '../words.ts'

const FIXED = 'is fixed when the program is written'

/** A when that starts on an origin’s event, its other options being filters. */
export function eventOf(
  context: CompileContext,
  options: Entries,
  at: LineColumn,
): Trigger | undefined {
  const eventNode = options.get('event')?.value
  if (!eventNode) return undefined
  const name = plainString(eventNode)?.trim()
  if (!name) {
    const fix = "write it as a plain string, as in event: 'slack.message'"
    return report(context, eventNode, `when's event ${FIXED}: ${fix}`)
  }
  const declared = context.events?.get(name)
  if (!declared)
    return report(context, eventNode, `There is no event ${name}: ${nearestEvents(context, name)}`)

  const before = context.problems.length
  const filters = [...options].flatMap(([key, property]) => {
    if (key === 'event') return []
    const words = own(declared.filters, key)
    if (words !== undefined) return [[key, filterOf(context, key, property, words)] as const]
    const has = listed(Object.keys(declared.filters).map((filter) => `'${filter}'`)) || 'none'
    report(context, property.key, `${name} has no filter '${key}'; it has ${has}`)
    return []
  })
  if (context.problems.length > before) return undefined
  const { origin, kind } = declared
  const event = { origin, kind, filters: Object.fromEntries(filters) as Record<string, string> }
  return { source: null, every: null, webhook: null, event, at }
}

function nearestEvents(context: CompileContext, name: string): string {
  const { events } = context
  if (!events?.size) return 'no origin here declares events'
  const names = nearest(context, name, events.keys(), 3).map((near) => `'${near}'`)
  return names.length > 0
    ? `write one of the nearest, ${either(names)}`
    : 'write the name of an event that exists'
}

function filterOf(
  context: CompileContext,
  key: string,
  { value }: Property,
  words: string,
): string | undefined {
  if (/^true or false\b/.test(words)) {
    const bare = bareTruth(value)
    if (bare !== undefined) return String(bare)
    return report(context, value, `when's ${key} is true or false, written bare: ${key}: true`)
  }
  const text = plainString(value)?.trim()
  return text || report(context, value, `when's ${key} ${FIXED}: write ${words} as a plain string`)
}

function bareTruth(value: Expression): boolean | undefined {
  return value.type === 'Literal' && typeof value.value === 'boolean' ? value.value : undefined
}
