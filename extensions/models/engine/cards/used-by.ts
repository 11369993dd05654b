import { inWords } from '#packages/contracts'
import { type LibraryModel, libraryIdOf, type Worker, whatOf } from '#packages/models'
import { models } from '../bound.ts'
import type { UsedByRow } from '../types.ts'
import { workHere } from '../who/work-here.ts'

const BACK = 'You can add it back any time.'

/** The kinds of work that the model does by default. */
export function usedByOf(model: LibraryModel): UsedByRow[] {
  return workHere().flatMap(({ app, role, label, worker }) => {
    if ('refused' in worker || libraryIdBehind(worker) !== model.id) return []
    const { tier } = worker
    return [{ app, role, label, through: throughOf(worker), tier, price: shortPrice(worker) }]
  })
}

/** What taking it out of the library would change. */
export function removingLine(model: LibraryModel, usedBy: readonly UsedByRow[]): string {
  if (usedBy.length === 0) return `No work defaults to it. ${BACK}`
  const stopping = usedBy.filter(({ tier }) => tier !== 'subscription')
  const work = [...new Set((stopping.length > 0 ? stopping : usedBy).map(whatOf))]
  const ending = work.length === 1 ? 's' : ''
  if (stopping.length === 0) return `${inWords(work)} keep${ending} it on your plan. ${BACK}`

  const next = models().core.library.next(model.id)
  const instead = next ? ` (${next.name} does the same job)` : ''
  return `${inWords(work)} stop${ending} until you pick another${instead}. ${BACK}`
}

/** A coding helper names its models in its own way. */
function libraryIdBehind({ helper: id, model }: Worker) {
  if (!id) return model
  const helper = models()
    .core.who.helpers()
    .find((one) => one.id === id)
  const own = helper?.models.find((one) => one.id === model)
  return helper && own && libraryIdOf(helper, own)
}

function throughOf({ helper, provider: name, providerId = '' }: Worker): UsedByRow['through'] {
  const { who, providers } = models().core
  if (helper) {
    const logo = who.helpers().find(({ id }) => id === helper)?.logo ?? 'generic'
    return { name, provider: helper, logo }
  }
  const provider = providers.get(providerId)?.provider ?? providerId
  return { name, provider, logo: providers.def(provider)?.logo ?? 'generic' }
}

function shortPrice({ tier, priceWords }: Worker) {
  if (tier === 'subscription') return 'On your plan'
  return tier === 'free' ? 'Free' : priceWords
}
