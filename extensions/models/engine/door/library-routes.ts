import { missing } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { pillModels } from '#packages/models'
import { models } from '../bound.ts'
import { cardReads } from '../month/card-reads.ts'
import { monthFixtures } from '../month/fixtures.ts'
import { useIn3d } from '../threed-pick.ts'
import { spendersOf } from '../usage/model-spenders.ts'
import { usageOf } from '../usage/usage.ts'
import { libraryView } from '../views/library-view.ts'
import { pageView } from '../views/page-view.ts'
import { shelfView } from '../views/shelf-view.ts'
import { dataOf, press, textsOf } from './press.ts'

/** The library, its models’ pages, and what they cost. Ids of models hold slashes. */
export function libraryRoutes(door: Door) {
  door.get('/models/library', async (c) => c.json(await libraryView()))
  door.get('/models/pill/:app', async (c) => {
    const work = { app: c.req.param('app'), role: 'agent' }
    return c.json(await pillModels(models().core, work))
  })
  door.get('/models/usage', async (c) => {
    const reads = monthFixtures() ?? (await usageReads())
    return c.json({ ...usageOf(reads), models: spendersOf(reads.month.byModel) })
  })
  door.get('/models/shelf', async (c) => {
    await models().core.ready()
    return c.json({ rows: shelfView() })
  })
  door.get('/models/model/:id{.+}', async (c) => {
    return c.json((await pageView(c.req.param('id'))) ?? null)
  })

  door.post('/models/add', async (c) => {
    const input = textsOf(await bodyOf(c), 'provider', 'model', 'query', 'path')
    return c.json(dataOf(await press('models.add', input)))
  })
  door.post('/models/remove/:id{.+}', async (c) => {
    return c.json(dataOf(await press('models.remove', { model: c.req.param('id') })))
  })
  door.post('/models/restore/:id{.+}', async (c) => {
    const input = { restore: true, model: c.req.param('id') }
    const { summary: line } = await press('models.pick', input)
    return c.json({ line })
  })
  door.post('/models/threed/use/:id{.+}', async (c) => {
    await models().core.ready()
    const id = c.req.param('id')
    const used = useIn3d(id)
    if (!used) throw missing(`${id} isn’t one of 3D’s models.`)
    return c.json(used)
  })
}

async function usageReads() {
  const { ledger } = models().core
  await ledger.ready()
  return { ledger, ...(await cardReads()) }
}
