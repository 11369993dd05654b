import { present } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { priceOfCapture } from '../capture/price-of-capture.ts'
import { priceOfMake } from '../make/price-of-make.ts'
import { stopMake } from '../make/stop-make.ts'
import { rememberTier } from '../makers/memory.ts'
import { mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { MakeInput } from '../types/make.ts'
import { homeOf } from '../views/home-of.ts'
import { detailNow, press } from './press.ts'
import { CAPTURE_FIELDS, MAKE_FIELDS } from './request-fields.ts'

/** Models, and their makes. */
export function makeRoutes(door: Door) {
  door.get('/threed/home', async (c) => c.json(await homeOf()))

  door.post('/threed/price', async (c) =>
    c.json(await priceOfMake(present(MAKE_FIELDS.parse(await bodyOf(c))))),
  )

  door.post('/threed/make', async (c) => c.json(await make(MAKE_FIELDS.parse(await bodyOf(c)))))

  door.post('/threed/capture/price', async (c) =>
    c.json(await priceOfCapture(present(CAPTURE_FIELDS.parse(await bodyOf(c))))),
  )

  door.post('/threed/capture', async (c) => {
    const input = CAPTURE_FIELDS.parse(await bodyOf(c))
    return c.json(await press('threed.make_from_photos', present(input)))
  })

  door.get('/threed/models/:id', (c) => c.json(detailNow(c.req.param('id'))))

  door.post('/threed/models/:id/stop', async (c) => {
    const { id, making, state } = mustModel(c.req.param('id'))
    if (making && state === 'making') await threed().e.tasks.stop(making.task)
    stopMake(id)
    return c.json(detailNow(id))
  })

  door.post('/threed/models/:id/again', async (c) => {
    const body = await bodyOf(c)
    const { id: model, from } = mustModel(c.req.param('id'))
    const { name: _, ...again } = { ...MAKE_FIELDS.parse(body), model }
    if (from.kind !== 'mac' || again.words || again.photo) return c.json(await make(again))
    const { name: __, ...capture } = CAPTURE_FIELDS.parse(body)
    return c.json(await press('threed.make_from_photos', present({ ...capture, model })))
  })
}

/** The next make begins with the same tier. */
async function make(input: MakeInput) {
  const answer = await press('threed.make', present({ ...input }))
  if (input.tier) rememberTier(input.tier)
  return answer
}
