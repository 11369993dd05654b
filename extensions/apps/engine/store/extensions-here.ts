import type { Identity, InstalledView } from '#packages/engine'
import { apps } from '../bound.ts'

/** One that the engine has: built in, installed and on, or the person’s own that can be pinned. */
export function extensionHere(id: string): Identity | undefined {
  return apps().e.known.extensions.find((identity) => identity.id === id)
}

/** The id itself when there is no such extension. */
export function nameHere(id: string): string {
  return extensionHere(id)?.name ?? id
}

/** One that the person writes, and that can be pinned. */
export function isOwn(id: string): boolean {
  return apps().e.known.local.includes(id)
}

/**
 * One that the person installed. A refused folder may bear the name of one of ours, which is no
 * less ours for that.
 */
export function installedHere(id: string): InstalledView | undefined {
  const views = apps().e.hooks.installed?.list() ?? []
  return views.find((view) => view.id === id && view.state !== 'refused')
}

/** Connectors that its functions need, beyond those in `others`. */
export function neededBy(id: string, others: string[]): string[] {
  const needs = apps()
    .e.registry.list({ app: id })
    .flatMap((fn) => fn.needs ?? [])
  return [...new Set(needs)].filter((need) => !others.includes(need))
}
