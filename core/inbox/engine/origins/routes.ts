import { badInput } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { noMessage } from '../organize/routes.ts'
import { itemPressed } from './item-pressed.ts'
import { itemViewed } from './item-viewed.ts'

/** An item read anew from its service, and what the person presses on its card. */
export function originRoutes(door: Door) {
  door.get('/inbox/organize/items/:id/view/fresh', async (c) => {
    const view = await itemViewed(c.req.param('id'), true)
    if (!view) throw noMessage()
    return c.json(view)
  })
  door.post('/inbox/organize/items/:id/press', async (c) => {
    const { press, with: picked } = await bodyOf(c)
    const name = typeof press === 'string' ? press.trim() : ''
    if (!name) throw badInput('Which press?')
    const { card, view } = await itemPressed(c.req.param('id'), name, picked)
    return c.json({ said: card.summary, state: card.state, view })
  })
}
