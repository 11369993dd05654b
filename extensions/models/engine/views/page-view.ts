import { roundUsd } from '#packages/contracts'
import { type LibraryModel, priceDistance } from '#packages/models'
import { models } from '../bound.ts'
import { badgesOf, howOf } from '../cards/badges.ts'
import { card, facts } from '../cards/card.ts'
import { hereBadge, madeHere } from '../cards/made-here.ts'
import { accountOf, onAccount } from '../cards/on-account.ts'
import { removingLine, usedByOf } from '../cards/used-by.ts'
import { cardReads } from '../month/card-reads.ts'
import type { Badge, CardReads, ModelPage } from '../types.ts'

const SIMILAR = 4

/** Of a model id, a run id or a name; undefined when the library has none. */
export async function pageView(said: string): Promise<ModelPage | undefined> {
  const { library, ready } = models().core
  await ready()
  const reads = await cardReads()
  const model = library.resolve(said)
  if (!model) return undefined
  const usedBy = usedByOf(model)
  const { usd = 0, runs = 0, plan = 0 } = reads.month.byModel.get(model.id) ?? {}
  return {
    ...facts(model, reads, library.run(said)),
    defaultIn: model.defaultIn,
    runs: runsOf(model, reads),
    usedBy,
    month: {
      usd: roundUsd(usd),
      runs: runs - plan,
      total: roundUsd(reads.month.total),
      plan,
    },
    removing: removingLine(model, usedBy),
    similar: similarTo(model, reads).map((other) => card(other, reads)),
  }
}

/** Each place that runs the model, with its month there. */
function runsOf(model: LibraryModel, { views, month }: CardReads): ModelPage['runs'] {
  const ranAt = ({ name }: Badge) => month.byModelAt.get(`${model.id}|${name}`)
  if (madeHere(model)) {
    const badge = hereBadge()
    if (!badge) return []
    const runs = ranAt(badge)?.runs ?? 0
    return [{ ...badge, how: 'On this Mac, through 3D', month: { usd: 0, runs } }]
  }
  const account = accountOf(model)
  if (account) {
    return onAccount(account).badges.map((badge) => {
      const how = `Your ${badge.name} plan · Studio`
      return { ...badge, how, month: { usd: 0, runs: ranAt(badge)?.runs ?? 0 } }
    })
  }
  return badgesOf(model, views).map((badge) => {
    const { usd = 0, runs = 0 } = ranAt(badge) ?? {}
    return { ...badge, how: howOf(badge), month: { usd: roundUsd(usd), runs } }
  })
}

/** The nearest in price, then those that ran most. */
function similarTo(model: LibraryModel, { month }: CardReads): LibraryModel[] {
  const runs = ({ id }: LibraryModel) => month.byModel.get(id)?.runs ?? 0
  return models()
    .core.library.all()
    .filter(({ id, section, gone }) => section === model.section && !gone && id !== model.id)
    .sort((a, b) => priceDistance(a, model) - priceDistance(b, model) || runs(b) - runs(a))
    .slice(0, SIMILAR)
}
