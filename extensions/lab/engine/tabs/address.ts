import { isRecord } from '#packages/contracts'
import { TOOL_ID } from '../files/closed-times.ts'
import { PAGES } from '../places/names.ts'
import { isId } from '../places/place-records.ts'
import type { OpenTabs, TabThing } from '../types/tabs.ts'

const FILE = /^(?:documents\/.|scratch\/[^/]+\/[^/]+$)/s

/** What a tab’s address names, if anything. */
export function tabThing(address: string): TabThing | undefined {
  const [, kind, rest = ''] = /^(tool:|file:|drizzle:|automations\/)(.*)$/s.exec(address) ?? []
  switch (kind) {
    case 'tool:':
      return TOOL_ID.test(rest) ? { kind: 'tool', id: rest } : undefined
    case 'file:':
      return isPath(rest) && FILE.test(rest) ? { kind: 'file', path: rest } : undefined
    case 'drizzle:':
      return isPath(rest) ? { kind: 'drizzle', place: rest } : undefined
    case 'automations/':
      return TOOL_ID.test(rest) ? { kind: 'automation', id: rest } : undefined
    default:
  }
  if (PAGES.includes(address)) return undefined
  const experiment = address.replace(/\/python$/, '')
  if (!isId(experiment)) return undefined
  return experiment === address
    ? { kind: 'experiment', id: address }
    : { kind: 'python', experiment }
}

/** The tab’s place in the window. */
export function hashOfTab(address: string): string {
  const thing = tabThing(address)
  switch (thing?.kind) {
    case 'tool':
      return `#/lab/tool:${encodeURIComponent(thing.id)}`
    case 'file':
      return `#/lab/file:${encodeURIComponent(thing.path)}`
    case 'drizzle':
      return `#/lab/drizzle:${encodeURIComponent(thing.place)}`
    case 'automation':
      return `#/lab/automations/${encodeURIComponent(thing.id)}`
    case 'python':
      return `#/lab/${encodeURIComponent(thing.experiment)}/python`
    case 'experiment':
      return `#/lab/${encodeURIComponent(thing.id)}`
    default:
      return '#/lab'
  }
}

/** Reads a stored list of tabs: what names nothing, or stands there twice, is left out. */
export function tabsFrom(value: unknown): OpenTabs {
  const { tabs: list, front } = isRecord(value) ? value : {}
  const addresses = (Array.isArray(list) ? list : []).filter(
    (one): one is string => typeof one === 'string' && tabThing(one) !== undefined,
  )
  const tabs = [...new Set(addresses)]
  return { tabs, front: tabs.find((one) => one === front) ?? null }
}

/** A path from a folder that leads nowhere else, and that an address can hold. */
function isPath(path: string): boolean {
  return (
    path.isWellFormed() &&
    !path.includes('\0') &&
    path.split('/').every((part) => !['', '.', '..'].includes(part))
  )
}
