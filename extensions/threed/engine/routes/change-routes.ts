import { present } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { goBack } from '../changes/go-back.ts'
import { priceOfLook } from '../changes/price-of-look.ts'
import { putInUse } from '../changes/put-in-use.ts'
import { setLights } from '../changes/set-lights.ts'
import { detailOf } from '../views/detail-of.ts'
import { handToDesign } from './hand-to-design.ts'
import { press } from './press.ts'
import { TEXT } from './request-fields.ts'

/** What becomes of a model: versions, pictures and files of it. */
export function changeRoutes(door: Door) {
  /** A press on a model; what isn’t checked here, its function refuses. */
  const presses = (
    what: string,
    name: string,
    inputOf: (body: Record<string, unknown>) => object,
  ) =>
    door.post(`/threed/models/:id/${what}`, async (c) => {
      const input = inputOf(await bodyOf(c))
      return c.json(await press(name, present({ ...input, model: c.req.param('id') })))
    })

  presses('render', 'threed.make_render', ({ kind, size, view }) => ({
    kind: kind === 'turn' ? 'turn' : 'still',
    size: typeof size === 'number' ? size : undefined,
    view: typeof view === 'string' ? view : undefined,
  }))
  presses('export', 'threed.make_export', ({ format = 'glb' }) => ({ format }))
  presses('look', 'threed.change_look', ({ photo = '' }) => ({ photo }))
  presses('lighter', 'threed.make_lighter', ({ target }) => ({
    target: target === 'quarter' || target === '50k' ? target : 'half',
  }))
  presses('parts', 'threed.change_parts', ({ parts, pictures }) => ({
    parts: Array.isArray(parts) ? parts : [],
    pictures: Array.isArray(pictures) && pictures.length > 0 ? pictures : undefined,
  }))

  door.post('/threed/models/:id/look/price', async (c) => {
    const photo = TEXT.parse((await bodyOf(c)).photo)
    return c.json(await priceOfLook(present({ model: c.req.param('id'), photo })))
  })

  door.post('/threed/models/:id/version', async (c) => {
    const { n } = await bodyOf(c)
    return c.json(detailOf(await putInUse(c.req.param('id'), Number(n))))
  })

  door.post('/threed/models/:id/back', async (c) => {
    const { n } = await bodyOf(c)
    const { model } = await goBack(c.req.param('id'), Number(n))
    return c.json(detailOf(model))
  })

  door.post('/threed/models/:id/lights', async (c) => {
    const { lights } = await bodyOf(c)
    return c.json(detailOf(setLights(c.req.param('id'), lights)))
  })

  door.post('/threed/models/:id/design', async (c) => {
    const { live, project } = await bodyOf(c)
    const options = { live: live === true, project: TEXT.parse(project) }
    return c.json(await handToDesign(c.req.param('id'), options))
  })
}
