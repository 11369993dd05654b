import { present } from '#packages/contracts'
import type { LibraryModel, ModelRun } from '#packages/models'
import { platformWords } from '#packages/os'
import { models } from '../bound.ts'
import { provOf } from '../month/provider-record.ts'
import { threedRow } from '../month/threed.ts'
import type { CardReads, LibraryCard, LibraryFacts } from '../types.ts'
import { badgesOf } from './badges.ts'
import { hereBadge, madeHere } from './made-here.ts'
import { accountOf, onAccount } from './on-account.ts'

/** The card of a model, or of one of its runs. */
export function card(model: LibraryModel, reads: CardReads, run?: ModelRun): LibraryCard {
  const { name, section, maker, logo, line, takes, makes, also, pick, example } = model
  const apps = reads.month.byModel.get(model.id)?.apps ?? []
  const account = accountOf(model)
  return present({
    id: run?.id ?? model.id,
    name,
    section,
    maker,
    logo,
    line,
    takes,
    makes,
    ...(madeHere(model) ? onThisComputer() : whereItRuns(model, reads, run)),
    apps: apps.map(({ app }) => app),
    also,
    pick,
    example,
    gone: model.gone && !madeHere(model) ? whoCould(model) : undefined,
    ...(account && onAccount(account)),
    threed: threedRow(model, reads.missing),
  })
}

/** The card with all that is known of the model. */
export function facts(model: LibraryModel, reads: CardReads, run?: ModelRun): LibraryFacts {
  const { about, best, reach, quality, speed, efforts, effort } = model
  const secs = reads.month.byModel.get(model.id)?.secs ?? model.secs
  return present({
    ...card(model, reads, run),
    about,
    best,
    reach,
    quality,
    speed,
    secs: secs === undefined ? undefined : Math.round(secs * 10) / 10,
    efforts,
    effort,
  })
}

type Where = Pick<LibraryCard, 'price' | 'tier' | 'where' | 'badges'>

function whereItRuns(model: LibraryModel, { views }: CardReads, run?: ModelRun): Where {
  const runner = run?.runner ?? model.runs.find(({ tier }) => tier !== 'subscription')
  return {
    price: runner ? runner.price : model.price,
    tier: runner?.tier ?? null,
    where: runner ? provOf(runner.provider, views).name : null,
    badges: badgesOf(model, views),
  }
}

function onThisComputer(): Where {
  const badge = hereBadge()
  return {
    price: { usd: 0, per: 'model' },
    tier: 'free',
    where: `On this ${platformWords().computer}`,
    badges: badge ? [badge] : [],
  }
}

function whoCould({ could = [], was }: LibraryModel): LibraryCard['gone'] {
  const { providers } = models().core
  return present({
    could: could.map((id) => {
      const connection = providers.get(id)
      return {
        id,
        name: providers.def(id)?.name ?? connection?.name ?? id,
        here: connection?.state === 'connected',
        way: providers.def(connection?.provider ?? id)?.way ?? null,
      }
    }),
    was: was && { name: was.name, at: was.at },
  })
}
