import type { ModelRun, Section } from '#packages/models'
import { models } from '../bound.ts'
import { accountOf, isConnected } from '../cards/on-account.ts'

/** Studio asks OpenRouter for everything, and Runware for videos alone. */
const ASKED: readonly string[] = ['openrouter']
const ASKED_FOR_VIDEOS: readonly string[] = [...ASKED, 'runware']

/** Whether Studio can be set to make such things by this run. */
export function studioAsks({ model, provider }: ModelRun, section: Section): boolean {
  const providers = section === 'video' ? ASKED_FOR_VIDEOS : ASKED
  return providers.includes(provider) && !accountOf({ id: model })
}

/** Whether any model that the person has now makes such things in Studio. */
export function studioMakes(section: Section): boolean {
  const { library } = models().core
  return (
    library.runs({ section }).some((run) => studioAsks(run, section)) ||
    library.all().some((model) => {
      const account = model.section === section && accountOf(model)
      return account && isConnected(account)
    })
  )
}
