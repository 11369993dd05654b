import type { DeclaredEvent } from '#packages/engine'
import { connectorOf } from '../../shared.ts'
import type { InboxItem } from '../../types.ts'
import { declared, type Events } from './declared-events.ts'
import { opensStory, ownValuesAlone } from './event-item.ts'
import { onlyReadTells } from './origin-read.ts'

/** Event words that mean a story of another name. */
const STORY: Record<string, string> = { pull_request: 'pull' }

/** What has just begun is the first message of its story. */
const FIRST = ['opened', 'new', 'started']

/**
 * The keys of the events that an item raises: `sure` ones without a read of its origin, `maybe`
 * those that only a read can tell.
 */
export function eventsOf(
  item: InboxItem,
  events: Events = declared(),
): { sure: string[]; maybe: string[] } {
  const raised = Object.entries(events).filter(([, event]) => isEvent(item, event))
  const [sure, maybe] = [false, true].map((read) =>
    raised.filter(([, event]) => onlyReadTells(event, item) === read).map(([key]) => key),
  )
  return { sure: sure ?? [], maybe: maybe ?? [] }
}

/** Whether an item raises an event, or may, where only a read of its origin can tell. */
export function isEvent(item: InboxItem, { origin, kind, raises }: DeclaredEvent): boolean {
  if (item.mine || item.raised) return false
  if (origin !== item.service && origin !== connectorOf(item.service)) return false
  if (raises) return ownValuesAlone(raises, item) !== undefined

  const [word = '', verb] = split(kind)
  if (verb !== undefined) {
    return item.story === (STORY[word] ?? word) && opensStory(item) === FIRST.includes(verb)
  }
  if (word === 'message') return ['message', 'mention'].includes(item.kind)
  // A notification about a pull request stands in its story too, but nobody commented.
  return word === 'comment' ? item.ref.startsWith('comment:') : item.kind === word
}

/** At the first dot. */
function split(kind: string) {
  const at = kind.indexOf('.')
  return at < 0 ? [kind] : [kind.slice(0, at), kind.slice(at + 1)]
}
