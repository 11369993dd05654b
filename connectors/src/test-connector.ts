import type { TestContext } from 'node:test'
import { inEngine, load, mount } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { memoryKeychain } from '#packages/models'
import { Clock } from '#packages/store'
import { accountRow, NOW } from './accounts/test-services.ts'
import { servicesApp, services as servicesOf, swap } from './app.ts'
import { connectorsStorage } from './storage.ts'
import type { AccountRow, Seams, Services } from './types.ts'

export { NOW }

/** Plays an outside service; a Hono app’s `fetch` is one. */
export type PlayedService = (request: Request) => Response | Promise<Response>

export interface TestConnectorOptions extends Omit<Seams, 'fetch' | 'keychain'> {
  service?: PlayedService
  /** Each has a key of its own (`keyOf`); "ada" alone unless given. */
  accounts?: (string | (Partial<AccountRow> & { account: string }))[]
  /** Kept beside each key, such as a server’s address. */
  fields?: Record<string, string>
}

/** The key of a test’s account. */
export const keyOf = (account: string) => `key-of-${account}`

/**
 * A connector’s folder in an engine with the real connect code, its accounts connected. The service
 * is the test’s own; programs run unless a seam plays them, and gog is there only when given.
 *
 *     const { call, services } = await testConnector(t, FOLDER, { service: slack.fetch })
 *     const { summary, data } = await call('slack.read', { channel: '#web' })
 *     const items = await services.items('slack', undefined, NOW - HOUR)
 */
export async function testConnector(
  t: TestContext,
  folder: string,
  { service, accounts = ['ada'], fields, ...seams }: TestConnectorOptions = {},
) {
  Clock.use({ now: () => NOW })
  t.after(() => Clock.use(null))
  const requests: Request[] = []
  let services: Services | undefined
  const { e, add, model } = await testApp(t, undefined, {
    connected: () => services?.connected() ?? [],
    nameOf: (id) => services?.nameOf(id),
    async fetch(url, init) {
      const request = new Request(url, init)
      requests.push(request.clone())
      if (!service) throw new Error(`nothing answers ${request.url} in this test`)
      return service(request)
    },
  })

  const [connector] = await load([folder])
  if (connector?.kind !== 'connector') throw new Error(`${folder} is no connector`)
  const { id } = connector
  const rows = accounts.map((each) =>
    accountRow({ connector: id, ...(typeof each === 'string' ? { account: each } : each) }),
  )
  const table = e.store.open(connectorsStorage).data.connectors_services
  const keychain = memoryKeychain()
  for (const row of rows) {
    table.put(row)
    const key = keyOf(row.account)
    const stored = fields ? JSON.stringify({ ...fields, token: key }) : key
    await keychain.set(`connector.${id}.${row.account}`, stored)
  }

  swap(e, { env: {}, gog: null, ...seams, keychain })
  services = await inEngine(e, async () => {
    mount(e, [servicesApp, connector])
    const services = servicesOf(e)
    await servicesApp.start?.(e)
    await services.started()
    return services
  })

  return {
    e,
    connector,
    services,
    /** All that was asked of the service, the oldest first. */
    requests,
    /** Registers a function of another app. */
    add,
    model,
    /** Calls a function as the person’s own press; a failure throws. */
    call: (name: string, input: Record<string, unknown> = {}) =>
      e.dispatch(name, input, { origin: 'button', user: true }),
  }
}
