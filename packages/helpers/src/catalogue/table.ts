import type { Logo } from '#packages/contracts'
import type { HelperRow } from './types.ts'

/** The coding helpers that the Tessary knows, in the order in which lists show them. */
export const HELPERS: readonly HelperRow[] = []

/** The marks of the driven ones, by helper id. */
export const HELPER_LOGOS: Readonly<Record<string, Logo>> = {}

export function helperOf(id: string): HelperRow | undefined {
  return HELPERS.find((helper) => helper.id === id)
}
