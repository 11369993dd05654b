import { isRecord } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { accounts } from '../accounts/accounts.ts'
import { addModels } from '../accounts/add-models.ts'
import { changeConnection, connect } from '../accounts/connect.ts'
import { howTo } from '../accounts/how-to.ts'
import { needYou, ready } from '../accounts/need-you.ts'
import { removeConnector } from '../accounts/own-connectors.ts'
import { provider } from '../accounts/provider.ts'
import { removing } from '../accounts/removing.ts'
import { services } from '../accounts/services.ts'
import { act, answerCode } from '../helpers/press.ts'
import { helpers } from '../helpers/rows.ts'
import type { HelperPress, Said } from '../types.ts'

const PRESSES = { refresh: 'refresh', remove: 'remove', 'turn-on': 'turn_on' } as const
const HELPER_PRESS = ':what{get|sign-in|cancel}'

/** Settings › Accounts and its helpers. */
export function accountRoutes(door: Door) {
  const withAccounts = async (said: Said) => ({ ...said, accounts: await accounts() })
  const connected = async (said: Said) => (said.ok ? withAccounts(said) : said)

  door.get('/settings/side', async (c) => c.json({ ready: ready(), needYou: await needYou(door) }))
  door.get('/settings/accounts', async (c) => c.json(await accounts()))

  door.post('/settings/providers/:id/:what{refresh|remove|turn-on}', async (c) => {
    const { id, what } = c.req.param()
    return c.json(await withAccounts(await provider(id, PRESSES[what as keyof typeof PRESSES])))
  })
  door.get('/settings/providers/:id/removing', (c) => c.json(removing(c.req.param('id'))))
  door.post('/settings/providers/:id/connect', async (c) =>
    c.json(await connected(await connect(c.req.param('id'), await bodyOf(c)))),
  )
  door.post('/settings/providers/:id/models', async (c) =>
    c.json(await withAccounts(await addModels(c.req.param('id')))),
  )
  door.post('/settings/providers/:id/change', async (c) =>
    c.json(await connected(await changeConnection(c.req.param('id'), await bodyOf(c)))),
  )
  door.post('/settings/connectors/:name/remove', async (c) =>
    c.json(await withAccounts(await removeConnector(c.req.param('name')))),
  )

  door.get('/settings/helpers', async (c) => c.json(await helpers(ready())))
  door.post(`/settings/helpers/:id/${HELPER_PRESS}`, async (c) => {
    await act(c.req.param('id'), c.req.param('what') as HelperPress)
    return c.json(await helpers(ready()))
  })
  door.post(`/settings/agents/:id/${HELPER_PRESS}`, async (c) => {
    await act(c.req.param('id'), c.req.param('what') as HelperPress)
    return c.json(await accounts())
  })
  door.post('/settings/helpers/:id/code', async (c) => {
    const { code } = await bodyOf(c)
    answerCode(c.req.param('id'), String(code ?? '').trim())
    return c.json(await helpers(ready()))
  })

  door.get('/settings/how/:id', async (c, next) => {
    const id = c.req.param('id')
    const service = (await services(door)).find((one) => one.id === id)
    // How a key is pasted only the connect code knows, whose own route comes after this one.
    await next()
    const said: unknown = c.res.ok ? await c.res.clone().json() : undefined
    if (isRecord(said) && said.kind === 'key') return
    // An answer is there already, whose headers would otherwise stay.
    c.res = undefined
    c.res = c.json(howTo(id, service))
  })
}
