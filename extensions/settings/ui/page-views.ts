import type { EngineEvent } from '#packages/contracts'
import type { Page } from '../engine/types.ts'

/** What a page of Settings hears: the engine names the pages that have changed. */
export function changesPage(...pages: Page[]) {
  return (event: EngineEvent) =>
    event.kind === 'app' && event.app === 'settings' && pages.some((page) => page === event.what)
}
