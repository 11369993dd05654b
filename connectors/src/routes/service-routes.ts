import type { Context } from 'hono'
import { present } from '#packages/contracts'
import { bodyOf, type Door, PRESS } from '#packages/engine'
import { bound } from '../bound.ts'
import { callbackPage } from './callback-page.ts'
import { textIn, textsIn } from './fields.ts'

/** What Settings › Accounts shows and presses, and the way back from a service’s sign-in page. */
export function serviceRoutes(door: Door) {
  door.get('/services', async (c) => c.json(await bound().services.list()))
  door.post('/services/look', async (c) => c.json(await bound().services.lookAgain()))
  door.get('/services/callback', async (c) => {
    const { state, code } = c.req.query()
    return c.html(callbackPage(await bound().services.callback({ state, code })))
  })

  door.get('/services/:id/accounts', (c) => c.json(bound().services.accounts(c.req.param('id'))))
  door.get('/services/:id/ways', async (c) =>
    c.json(await bound().services.ways(c.req.param('id'))),
  )
  door.get('/settings/how/:id', (c) => c.json(bound().services.howTo(c.req.param('id'))))

  door.post('/services/:id/connect', async (c) => connect(c, c.req.param('id')))
  door.post('/services/:id/accounts/:account/connect', async (c) =>
    connect(c, c.req.param('id'), c.req.param('account')),
  )
  door.post('/settings/services/:id/key', async (c) => {
    const body = await bodyOf(c)
    const keys = textsIn(body.keys) ?? []
    const { way, account } = body
    return c.json(bound().services.keyCheck(c.req.param('id'), keys, textIn(way), textIn(account)))
  })

  door.post('/services/:id/cancel', async (c) =>
    c.json(await bound().services.cancel(c.req.param('id'))),
  )
  door.post('/services/:id/dismiss', async (c) =>
    c.json(await bound().services.dismiss(c.req.param('id'))),
  )
  door.post('/services/:id/not-now', async (c) =>
    c.json(await bound().services.notNow(c.req.param('id'))),
  )
  door.post('/services/:id/disconnect', async (c) => pressRemove(c, c.req.param('id')))
  door.post('/services/:id/accounts/:account/disconnect', async (c) =>
    pressRemove(c, c.req.param('id'), c.req.param('account')),
  )
}

async function connect(c: Context, service: string, account?: string) {
  const { services } = bound()
  const body = await bodyOf(c)
  const { port } = new URL(c.req.url)
  services.reachedAt(`http://localhost${port ? `:${port}` : ''}`)
  const input = present({
    way: textIn(body.way),
    key: textIn(body.key),
    keys: textsIn(body.keys),
    // biome-ignore lint/suspicious/noThenProperty: the code that follows is called so
    then: textIn(body.then),
    account: account ?? textIn(body.account),
  })
  return c.json(await services.connect(service, input))
}

async function pressRemove(c: Context, connector: string, account?: string) {
  const { e, services } = bound()
  await e.dispatch('connectors.remove', present({ connector, account }), PRESS)
  return c.json(await services.list())
}
