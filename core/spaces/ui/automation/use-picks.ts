import type { ComposerPicks } from '#packages/models'
import { request, useRead } from '#packages/ui'

export interface Picked {
  model: string
  effort?: string
}

/** Who can write an automation, and who does. `path` is where the door tells and keeps it. */
export function usePicks(path: string) {
  const { view, show } = useRead<ComposerPicks>(
    path,
    (event) => event.kind === 'setup' || (event.kind === 'app' && event.app === 'models'),
  )
  return {
    models: view ? { ...view.models, pick: view.pick ?? view.models.pick } : (false as const),
    /** Whoever does it anyway needs no place in the library, so nobody is named then. */
    byOf({ model, effort }: Picked) {
      const { usual } = view ?? {}
      const isUsual = !usual?.refused && usual?.model === model && usual.effort === effort
      return isUsual || !model ? undefined : { model, effort }
    },
    keep: async (by: Picked) => show(await request('PUT', path, { by })),
  }
}
