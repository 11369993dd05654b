import type { Door } from '#packages/engine'
import { found } from '../store/listed.ts'
import { page } from '../store/page.ts'
import { store } from '../store/store.ts'

/** Every extension that there is, and what each may reach. */
export function storeRoutes(door: Door) {
  door.get('/apps/store', (c) => c.json(store()))
  door.get('/apps/find', (c) => c.json(found(c.req.query('q') ?? '')))
  door.get('/apps/page/:id', async (c) => c.json((await page(c.req.param('id'))) ?? null))
}
