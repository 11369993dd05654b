import { present } from '#packages/contracts'
import type { Section } from '#packages/models'
import { models } from '../bound.ts'
import { facts } from '../cards/card.ts'
import { mostUsed } from '../cards/most-used.ts'
import { accountOf } from '../cards/on-account.ts'
import { cardReads } from '../month/card-reads.ts'
import type { CompareView } from '../types.ts'

/** Every run of a section that has a price. */
export async function compareView(section: Section): Promise<CompareView> {
  const { library, ready } = models().core
  await ready()
  const reads = await cardReads()
  const all = library.all().filter((model) => model.section === section && !accountOf(model))
  const runs = all.flatMap((model) =>
    library
      .runsOf(model)
      .filter(({ price }) => price)
      .map((run) => ({ model, run })),
  )
  const [most] = mostUsed(
    all.filter(({ gone }) => !gone),
    reads.month,
  )
  return present({
    section,
    models: runs.map(({ model, run }) => facts(model, reads, run)),
    mostUsed: runs.find(({ model }) => model.id === most)?.run.id,
  })
}
