import type { Logo } from '#packages/contracts'
import type { HelperDriver, Serve } from '#packages/helpers'
import type { HelperModel } from '#packages/models'
import type { Spaces, Workflow } from './types/connect.ts'

/*
 * What the engine object is made of and that isn’t built yet, with its final types. Each goes as
 * soon as the real one is there.
 */

type NotHereYet<Service> = Service

/** The table of coding helpers with their drivers. */
export interface CodingHelpers {
  HELPERS: { id: string; name: string; drive: string }[]
  HELPER_LOGOS: Record<string, Logo>
  detect(id: string): Promise<{ state: string; bin?: string }>
  modelsNow(id: string, program?: string): { live: boolean; models: HelperModel[] }
  /** Asks the program what it accepts. */
  takes(id: string, program: string): Promise<unknown>
  /** The drivers of those that agents can work through, by their id. */
  drivers: Readonly<Record<string, HelperDriver>>
  /** Serves an agent’s tools to a helper. */
  serve?: Serve
}
export const codingHelpers: NotHereYet<CodingHelpers> = {
  HELPERS: [],
  HELPER_LOGOS: {},
  detect: async () => ({ state: 'not_installed' }),
  modelsNow: () => ({ live: false, models: [] }),
  takes: async () => undefined,
  drivers: {},
}

/** There are no spaces. */
export const spaces: NotHereYet<Spaces> = {
  offers: { declare: () => {} },
  names: () => [],
  matching: () => [],
  card: async () => undefined,
  lines: () => [],
  look: () => [],
  unlocked: () => [],
  unlock: async () => false,
  lock: () => false,
}

/** There are no automations. */
export const workflow: NotHereYet<Workflow> = { clear: () => {} }
