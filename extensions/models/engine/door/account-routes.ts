import { bodyOf, type Door } from '#packages/engine'
import { models } from '../bound.ts'
import { callbackPage } from './callback-page.ts'

/** The OpenRouter account and the first run’s keyed providers. */
export function accountRoutes(door: Door) {
  door.get('/openrouter', async (c) => c.json(await models().account.state()))
  door.post('/openrouter/key', async (c) => {
    const { key } = await bodyOf(c)
    return c.json(models().account.key(String(key ?? '')))
  })
  door.post('/openrouter/browser', (c) => {
    const { port } = new URL(c.req.url)
    const callback = `http://localhost${port && `:${port}`}/openrouter/callback`
    return c.json(models().account.browser(callback))
  })
  door.post('/openrouter/cancel', (c) => c.json(models().account.cancel()))
  door.post('/openrouter/add-money', async (c) => c.json(await models().account.addMoney()))
  door.post('/openrouter/disconnect', async (c) => c.json(await models().account.disconnect()))
  // The person’s browser comes here without a token.
  door.get('/openrouter/callback', async (c) => {
    const answer = await models().account.callback({ code: c.req.query('code') })
    return c.html(callbackPage(answer))
  })

  door.get('/setup/providers', async (c) => c.json(await models().keyed.state()))
  door.post('/setup/providers/:id/key', async (c) => {
    const { key } = await bodyOf(c)
    return c.json(models().keyed.key(c.req.param('id'), String(key ?? '')))
  })
}
