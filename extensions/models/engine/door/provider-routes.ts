import { missing, present, problemOf } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { SECTIONS } from '#packages/models'
import { connOf } from '../add/conn-of.ts'
import { models } from '../bound.ts'
import { offersView } from '../views/offers-view.ts'
import { searchView } from '../views/search-view.ts'
import { waysView } from '../views/ways-view.ts'
import { dataOf, press, textsOf } from './press.ts'

const ORDERS = ['downloads', 'newest', 'cheapest']

/** What Add a model asks of the providers. */
export function providerRoutes(door: Door) {
  door.get('/models/providers-ways', async (c) => c.json(await waysView()))
  door.get('/models/offers/:provider', async (c) => {
    const id = c.req.param('provider')
    const view = await offersView(id, { fresh: Boolean(c.req.query('fresh')) })
    if (!view) throw missing(`You have no provider called ${id}.`)
    return c.json(view)
  })
  door.get('/models/search/:provider', async (c) => {
    const { words = '', inference, order, section } = c.req.query()
    const query = present({
      words,
      inference: inference !== 'false',
      order: ORDERS.find((one) => one === order),
      section: SECTIONS.find((one) => one === section),
    })
    return c.json(await searchView(c.req.param('provider'), query))
  })
  door.get('/models/peek/:provider', async (c) => {
    const { name = '' } = c.req.query()
    return c.json(await models().core.providers.peek(c.req.param('provider'), name))
  })

  door.post('/models/pull/:provider', async (c) => {
    const { name: model } = textsOf(await bodyOf(c), 'name')
    const input = present({ provider: c.req.param('provider'), model })
    return c.json(dataOf(await press('models.add', input)))
  })
  door.post('/models/open/:provider', async (c) => {
    const { path = '' } = textsOf(await bodyOf(c), 'path')
    try {
      const { id } = connOf(c.req.param('provider'))
      return c.json(await models().core.providers.open(id, path))
    } catch (thrown) {
      const { line: error, fix } = problemOf(thrown)
      return c.json(present({ error, fix }), 400)
    }
  })
}
