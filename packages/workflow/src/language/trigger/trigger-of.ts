import type { LineColumn, Trigger, TriggerSource } from '../../graph.ts'
import type { CallExpression, CompileContext, Entries, Expression, Property } from '../context.ts'
import { placeOf, report } from '../report.ts'
import { plainString } from '../syntax.ts'
import { entries } from '../values/entries.ts'
import { eventOf } from './event-of.ts'
import { everyOf } from './every.ts'
import { INBOX_SHAPE, inboxOf } from './inbox-of.ts'
import { sourceOf } from './sources.ts'

const OPTIONS = ['source', 'every', 'webhook']
const RULE_STARTS = 'A rule starts on each new item Inbox reads'

/** What one when(…) says; undefined after reporting. */
export function triggerOf(context: CompileContext, when: CallExpression): Trigger | undefined {
  const rule = context.owner === 'inbox'
  const [given] = when.arguments
  if (when.arguments.length !== 1 || given?.type !== 'ObjectExpression') {
    const shape = rule
      ? INBOX_SHAPE
      : "when({ every: '1d 08:00' }) or when({ source: 'slack.channel:<id>' })"
    return report(context, when, `when takes one object: write ${shape}`)
  }
  const options = entries(context, given)
  if (!options) return undefined
  const at = placeOf(when)
  if (!rule && options.has('event')) return eventOf(context, options, at)

  const before = context.problems.length
  const trigger = rule ? ruleTrigger(context, options, at) : startsOf(context, options, at)
  if (context.problems.length > before) return undefined
  if (options.size > 0) return trigger
  return report(
    context,
    given,
    rule
      ? `${RULE_STARTS}: write ${INBOX_SHAPE}`
      : "when needs what starts a run: write when({ every: '1h' }) or when({ source: 'files' }), or leave when out to run it by hand",
  )
}

function ruleTrigger(context: CompileContext, options: Entries, at: LineColumn): Trigger {
  const inboxNode = options.get('inbox')?.value
  const inbox = inboxNode && inboxOf(context, inboxNode)
  for (const [key, { key: node }] of options) {
    if (key === 'inbox') continue
    const message = OPTIONS.includes(key)
      ? `${RULE_STARTS}, not on ${key}: write ${INBOX_SHAPE}`
      : `when has no option ${key}: a rule's one option is inbox, as in ${INBOX_SHAPE}`
    report(context, node, message)
  }
  return { source: null, every: null, webhook: null, ...(inbox && { inbox }), at }
}

function startsOf(context: CompileContext, options: Entries, at: LineColumn): Trigger {
  const trigger: Trigger = { source: null, every: null, webhook: null, at }
  for (const [key, property] of options) {
    if (key === 'webhook') {
      trigger.webhook = webhookOf(context, property.value)
    } else if (key === 'every') {
      trigger.every = textOption(context, key, property, "'1h'", everyOf)
    } else if (key === 'source') {
      const sources = sourcesOf(context, property)
      trigger.source = sources[0] ?? null
      if (sources.length > 1) trigger.sources = sources
    } else report(context, property.key, noOption(context, key))
  }
  return trigger
}

function noOption({ events }: CompileContext, key: string): string {
  if (key === 'inbox') {
    return 'when({ inbox }) starts a rule in Inbox; an automation starts on a source, the clock or a webhook: write when({ source: … }) or when({ every: … })'
  }
  const [event] = events?.keys() ?? []
  const also = event === undefined ? '' : `, or event, an origin's event, as in event: '${event}'`
  return `when has no option ${key}: its options are source, every and webhook${also}`
}

function webhookOf(context: CompileContext, value: Expression): Trigger['webhook'] {
  if (value.type === 'Literal' && value.value === true) return { soon: true }
  const fix = 'write webhook: true (it is not armed yet: it needs a relay we run)'
  report(context, value, `webhook is true or left out: ${fix}`)
  return null
}

/** One source, or a list of them. */
function sourcesOf(context: CompileContext, { value }: Property): TriggerSource[] {
  const isList = value.type === 'ArrayExpression'
  const texts = isList ? value.elements : [value]
  if (texts.length === 0) report(context, value, "source is an empty list: write 'files' in it")
  const sources = texts.flatMap((text) => {
    const option = { value: (text ?? value) as Expression }
    return textOption(context, 'source', option, "'slack.channel:C0123ABCD'", sourceOf) ?? []
  })
  return [...new Map(sources.map((source) => [source.id, source])).values()]
}

/** An option written as plain text, read by `read`, which gives a text for a problem. */
function textOption<Value extends object>(
  context: CompileContext,
  key: string,
  { value }: Pick<Property, 'value'>,
  example: string,
  read: (text: string) => Value | string,
): Value | null {
  const text = plainString(value)
  const got =
    text === undefined
      ? `when's ${key} is fixed when the program is written: write it as a plain string, as in ${example}`
      : read(text)
  if (typeof got !== 'string') return got
  report(context, value, got)
  return null
}
