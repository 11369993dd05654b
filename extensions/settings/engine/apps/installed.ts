import { settings } from '../bound.ts'
import type { Installed } from '../types.ts'

/** The extensions that the person installed. */
export function installedOf(): Installed {
  const { hooks, store } = settings().e
  return {
    folder: hooks.installed?.root ?? store.paths.extensions,
    list: hooks.installed?.list() ?? [],
  }
}
