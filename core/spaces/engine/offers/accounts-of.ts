import type { Offerer } from '#packages/spaces'

/** The ids of the offerer’s accounts. What connectors say of them must not keep a menu from showing. */
export function accountsOf(offerer: Offerer): string[] {
  try {
    return offerer.accounts?.() ?? []
  } catch {
    return []
  }
}
