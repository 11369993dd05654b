import type { Declares, InstalledView } from '#packages/engine'
import { settings } from '../bound.ts'
import type { Installed } from '../types.ts'

const AGREED_KEY = 'installed.agreed'

const agreedTo = () => settings().state.get<Record<string, Declares>>(AGREED_KEY, {})

/** The extensions that the person installed. */
export function installedOf(): Installed {
  const { hooks, store } = settings().e
  return {
    folder: hooks.installed?.root ?? store.paths.extensions,
    list: hooks.installed?.list() ?? [],
    agreed: agreedTo(),
  }
}

/** What an extension that is on asks for was read, and is no longer new. */
export function agree({ id, state, declares }: InstalledView) {
  if (state === 'on' && declares)
    settings().state.set(AGREED_KEY, { ...agreedTo(), [id]: declares })
}
