import type { Caller, FunctionDef } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { inbox } from '../../bound.ts'
import { byId, type NamedItem } from '../../items/item-from.ts'
import { AT } from '../../items/order.ts'
import type { InboxItem } from '../../types.ts'
import { approvedRevision } from '../records/gate.ts'

export interface GoingRun {
  automation: string
  /** The message that it acts on. */
  item?: string | undefined
  /** Null for a check run. */
  revision: number | null
  /** The functions that its approved program names; none for a check run. */
  calls: ReadonlySet<string>
}

/** By the run’s id, exactly as long as it goes. */
export const goingRuns = perEngine(() => new Map<string, GoingRun>())

/**
 * Whether the person’s approval of a program covers a call, so that nobody is asked again: it does
 * for what the program names, called by the program itself. A read that it calls, or an agent that
 * makes one of its calls again, may name the same run, but calls as itself. Once the person approved
 * another revision, a run of the former one asks.
 */
export function approvedCall(
  { name }: Pick<FunctionDef, 'name'>,
  { run = '', automation, agent }: Caller,
): boolean {
  const going = goingRuns().get(run)
  if (!going || agent !== undefined || automation?.id !== going.automation) return false
  return going.calls.has(name) && going.revision === approvedRevision(going.automation)
}

/** The kept message that a call names; a program’s may be the one that its run acts on. */
export function itemOfCall(item: NamedItem, { run = '' }: Pick<Caller, 'run'>) {
  const match = byId(item)
  if (match || typeof item === 'string') return match
  const link = typeof item.link === 'string' ? item.link : undefined
  const acted = byId(goingRuns().get(run)?.item ?? '')
  if (acted && (link === undefined || link === acted.link)) return acted
  return link ? newestWithLink(link) : undefined
}

function newestWithLink(link: string): InboxItem | undefined {
  const [newest] = inbox().items.find(
    "json_extract(json, '$.link') = ?",
    [link],
    `${AT} desc, id desc`,
    1,
  )
  return newest
}
