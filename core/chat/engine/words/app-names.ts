import type { Engine } from '#packages/engine'
import type { AppNames } from '../types.ts'

/** The known apps and services; their lists change while the engine runs. */
export function namesOf({ known }: Pick<Engine, 'known'>): AppNames {
  const extension = (id: string) => known.extensions.find((app) => app.id === id)
  const connector = (id: string) => known.connectors.find((app) => app.identity.id === id)
  const logo = (id: string) => (Object.hasOwn(known.logos, id) ? known.logos[id] : undefined)

  return {
    nameOf: (id) => extension(id)?.name ?? connector(id)?.identity.name ?? logo(id)?.name,
    isExtension: (id) => extension(id) !== undefined,
    hasLogo: (id) => connector(id) !== undefined || logo(id) !== undefined,
  }
}
