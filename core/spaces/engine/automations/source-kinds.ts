import type { ProgramTrigger } from '#packages/programs'
import { sourceOf } from '#packages/workflow'

/** The sources of a trigger, in its order. */
export function sourcesOf(trigger: ProgramTrigger | null): string[] {
  const { source = [] } = trigger ?? {}
  return typeof source === 'string' ? [source] : source
}

/** "slack.channel:C1" as its kind and what stands there for it; "files" has no address. */
export function partsOf(source: string): { kind: string; address: string } {
  const colon = source.indexOf(':')
  if (colon < 0) return { kind: source, address: '' }
  return { kind: source.slice(0, colon), address: source.slice(colon + 1).trim() }
}

/** Whether what comes in there can start a program. */
export function canStart(source: string): boolean {
  return typeof sourceOf(source) !== 'string'
}

/** How many milliseconds to leave between two looks. */
export function pollEvery(source: string): number {
  const kind = sourceOf(source)
  return typeof kind === 'string' ? 0 : (kind.poll ?? 0)
}

/** What one item of it is called: "message", "file". */
export function itemWord(source: string): string {
  if (source === 'files') return 'file'
  const [word = ''] = newItem(source)?.split(' or ') ?? []
  return word || 'item'
}

/** What comes in there: "a new message comes in". */
export function comesIn(source: string): string {
  const item = newItem(source)
  return `${item ? `a new ${item}` : 'something new'} comes in`
}

function newItem(source: string): string | undefined {
  const kind = sourceOf(source)
  return typeof kind === 'string' ? undefined : kind.what.replace(/^an? new /, '')
}
