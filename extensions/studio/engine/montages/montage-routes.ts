import { existsSync } from 'node:fs'
import type { Context } from 'hono'
import {
  badInput,
  type Card,
  inTurn,
  isRecord,
  missing,
  present,
  TessaryError,
} from '#packages/contracts'
import { bodyOf, type Door, perEngine } from '#packages/engine'
import { desk } from '#packages/os'
import { fileOf } from '../library/file-of.ts'
import { nameOf } from '../library/name-of.ts'
import { press } from '../routes/press.ts'
import { textsIn } from '../routes/request-values.ts'
import { studio } from '../state/studio.ts'
import { montageCard, montageView } from './montage-view.ts'
import { montageOf } from './montages.ts'
import { latestRenders, renderState } from './render-state.ts'
import { usableItem } from './usable-item.ts'

/** Who presses twice gets one render: the second finds the first’s queued. */
const renderTurns = perEngine(() => inTurn())

/** Montages, each change as the person’s press. */
export function montageRoutes(door: Door) {
  door.get('/studio/montages', (c) => {
    const renders = latestRenders()
    const montages = studio().montages.find('1', [], 'cast(updated as integer) desc')
    return c.json(montages.map((montage) => montageCard(montage, renders)))
  })

  door.post('/studio/montages', async (c) => {
    const { name, items } = await bodyOf(c)
    const ids = textsIn(items)
    const fields = present({ name: textIn(name), items: ids.length > 0 ? ids : undefined })
    const card = await press('studio.montage', { action: 'save', ...fields })
    const { skipped = 0 } = dataOf(card)
    return c.json({ ...montageView(madeBy(card)), skipped })
  })

  door.get('/studio/montages/:id', (c) => {
    const montage = studio().montages.get(c.req.param('id'))
    return c.json(montage ? montageView(montage) : null)
  })

  door.put('/studio/montages/:id', async (c) => {
    const { name, clips, shape, fit } = await bodyOf(c)
    await pressMontageAction(c, 'save', {
      name: textIn(name),
      clips: Array.isArray(clips) ? clips.flatMap(clipIn) : undefined,
      shape: textIn(shape),
      fit: textIn(fit),
    })
    return c.json(montageView(montageIn(c)))
  })

  door.delete('/studio/montages/:id', async (c) => {
    if (studio().montages.get(c.req.param('id'))) await pressMontageAction(c, 'delete')
    return c.json({ ok: true })
  })

  door.post('/studio/montages/:id/duplicate', async (c) =>
    c.json(montageCard(madeBy(await pressMontageAction(c, 'duplicate')))),
  )

  door.post('/studio/montages/:id/add', async (c) => {
    const { added, skipped } = dataOf(await pressMontageAction(c, 'add', await requestedItems(c)))
    return c.json({ montage: montageCard(montageIn(c)), added, skipped })
  })

  door.post('/studio/montages/:id/remove', async (c) => {
    await pressMontageAction(c, 'remove', await requestedItems(c))
    return c.json(montageCard(montageIn(c)))
  })

  door.post('/studio/montages/:id/render', async (c) => {
    await renderTurns()(async () => {
      if (renderState(montageIn(c)).rendering) {
        throw new TessaryError('It is already rendering.', { status: 409 })
      }
      await pressMontageAction(c, 'render')
    })
    return c.json(montageView(montageIn(c)))
  })

  door.post('/studio/montages/:id/reveal', (c) => {
    const video = usableItem(montageIn(c).output ?? '')
    const file = video && fileOf(video)
    if (!file || !existsSync(file)) throw missing('It hasn’t been rendered yet.')
    void desk().reveal(file)
    return c.json({ ok: true, name: nameOf(video) })
  })
}

function montageIn(c: Context) {
  return montageOf(c.req.param('id') ?? '')
}

/** Has the request’s montage changed, which must be there. */
function pressMontageAction(c: Context, action: string, fields: object = {}): Promise<Card> {
  const { id } = montageIn(c)
  return press('studio.montage', { action, montage: id, ...present(fields) })
}

/** The montage that a call made. */
function madeBy(card: Card) {
  const { montage } = dataOf(card)
  if (typeof montage !== 'string') throw badInput(card.error?.line ?? card.summary)
  return montageOf(montage)
}

function dataOf({ data }: Card): Record<string, unknown> {
  return isRecord(data) ? data : {}
}

async function requestedItems(c: Context) {
  // A montage that is gone is said first.
  montageIn(c)
  const items = textsIn((await bodyOf(c)).items)
  if (items.length === 0) throw badInput('Say which items.')
  return { items }
}

function textIn(value: unknown): string | undefined {
  return typeof value === 'string' && value.trim() ? value : undefined
}

function clipIn(entry: unknown) {
  const { item, in: start, out: end, key } = isRecord(entry) ? entry : {}
  if (typeof item !== 'string') return []
  return [
    present({
      item,
      in: Number.isFinite(start) ? start : undefined,
      out: Number.isFinite(end) ? end : undefined,
      key: typeof key === 'string' ? key : undefined,
    }),
  ]
}
