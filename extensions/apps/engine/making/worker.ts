import { type By, present } from '#packages/contracts'
import { modelOfHelper, type Worker } from '#packages/models'
import { platformWords } from '#packages/os'

/** The work that making an extension is, among the models’ roles. */
export const ROLE = { app: 'apps', role: 'extensions' }

/** The function that a turn’s run names. */
export const MAKE = 'apps.make'

/** Who works, as the thread tells it. */
export function whoWords(worker: Pick<Worker, 'kind' | 'name' | 'provider' | 'tier'>): string {
  const { kind, name, provider, tier } = worker
  if (kind === 'helper') return `${provider} · ${modelOfHelper(worker)}, on your plan`
  return tier === 'free' ? `${name}, free on this ${platformWords().computer}` : name
}

/** The worker as the next turn is to have it, with the effort that the person picked. */
export function byOfWorker({ kind, id, helper, model }: Worker, effort: By['effort']): By {
  return present(
    kind === 'helper' ? { helper, model, effort } : { helper: 'builtin', model: id, effort },
  )
}
