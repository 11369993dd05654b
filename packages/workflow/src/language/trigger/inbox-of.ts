import type { TriggerInbox } from '../../graph.ts'
import type { CompileContext, Expression, Node } from '../context.ts'
import { report } from '../report.ts'
import { plainString } from '../syntax.ts'
import { entries } from '../values/entries.ts'

export const INBOX_SHAPE = "when({ inbox: { from: ['slack:#web'], since: 'now' } })"
const SINCE_WORDS = "since is 'now', 'always' or a day like '2026-10-01'"
/** A place of `from`, such as "slack:#web" or "gmail". */
const PLACE = /^[a-z][a-z0-9-]*(:\S.*)?$/
const PLACES =
  "Each place of from is written as Sources names it ('slack:#web', 'slack:dm', 'github:owner/repo', 'gmail')"

/** Which new items an Inbox rule runs on; undefined after reporting. */
export function inboxOf(context: CompileContext, value: Expression): TriggerInbox | undefined {
  if (value.type !== 'ObjectExpression') {
    return report(context, value, `inbox takes one object: write ${INBOX_SHAPE}`)
  }
  const options = entries(context, value)
  if (!options) return undefined

  const before = context.problems.length
  const inbox: TriggerInbox = { from: null, since: 'now' }
  for (const [key, { key: node, value: written }] of options) {
    if (key === 'from') inbox.from = placesOf(context, written)
    else if (key === 'since') {
      const since = sinceOf(plainString(written) ?? '')
      if (since === undefined) report(context, written, SINCE_WORDS)
      else inbox.since = since
    } else report(context, node, `inbox has no option ${key}: its options are from and since`)
  }
  return context.problems.length > before ? undefined : inbox
}

function placesOf(context: CompileContext, value: Expression): string[] {
  if (value.type !== 'ArrayExpression') {
    if (plainString(value) !== undefined) return placeIn(context, value)
    const code = writtenAs(context, value, 80)
    report(context, value, `from must be a list: write from: [${code}]`)
    return []
  }
  return value.elements.flatMap((element) => {
    if (element) return placeIn(context, element)
    report(context, value, PLACES)
    return []
  })
}

function placeIn(context: CompileContext, element: Node): string[] {
  const place = plainString(element)?.trim()
  if (place !== undefined && PLACE.test(place)) return [place]
  report(context, element, `${PLACES}, not ${writtenAs(context, element, 60)}`)
  return []
}

/** The program’s own text of a value on one line, cut to `most` characters. */
function writtenAs({ source }: CompileContext, { start, end }: Node, most: number): string {
  const text = source.slice(start, end).replace(/\s+/g, ' ').trim()
  return text.length > most ? `${text.slice(0, most - 1)}…` : text
}

/** "now", "always" or a day of the calendar. */
function sinceOf(written: string): string | undefined {
  const text = written.trim()
  if (text === 'now' || text === 'always') return text
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text)) return undefined
  const day = new Date(`${text}T00:00:00Z`)
  return !Number.isNaN(day.getTime()) && day.toISOString().startsWith(text) ? text : undefined
}
