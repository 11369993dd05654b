import type { TestContext } from 'node:test'
import { testApp } from '#packages/engine/test-app.ts'
import { type MemoryKeychain, memoryKeychain } from '#packages/models'
import { Clock } from '#packages/store'
import { catalogue } from '../catalogue/catalogue.ts'
import { connectorsStorage } from '../storage.ts'
import type { AccountRow, ConnectCode, ConnectionRow, Seams } from '../types.ts'
import { makeServices } from './make-services.ts'

export const NOW = 1_800_000_000_000

interface Home extends Omit<Seams, 'keychain'> {
  /** Accounts with a pasted key unless they say otherwise; also whole rows of any kind. */
  rows?: (Partial<AccountRow> | ConnectionRow)[]
  /** By key name: "linear.ada", "dropbox.ada.refresh". */
  keys?: Record<string, string>
  /** The keychain can’t be opened as the engine starts. */
  locked?: boolean
}

/**
 * The connect code of an engine whose home already holds accounts and keys. Services and programs
 * answer through the seams; there is no Google program and no key in the environment unless given.
 */
export async function testServices(
  t: TestContext,
  { rows = [], keys = {}, locked = false, ...seams }: Home = {},
) {
  Clock.use({ now: () => NOW })
  t.after(() => Clock.use(null))
  const { e } = await testApp(t)
  const table = e.store.open(connectorsStorage).data.connectors_services
  for (const row of rows)
    table.put('id' in row ? (row as ConnectionRow) : accountRow(row as Partial<AccountRow>))

  const entries = Object.entries(keys).map(([name, key]) => [`connector.${name}`, key])
  const keychain = lockable(memoryKeychain(Object.fromEntries(entries)), locked)
  const start = async () => {
    const services = makeServices(e, catalogue(e.store.now), {
      env: {},
      gog: null,
      ...seams,
      keychain,
    })
    await services.started()
    return services
  }
  const services = await start()
  return {
    e,
    services,
    keychain,
    /** A second start over the same home. */
    start,
    async entry(service: string) {
      return (await services.list()).find(({ id }) => id === service)
    },
  }
}

/** A connected account, with a pasted key unless it says otherwise. */
export function accountRow(row: Partial<AccountRow>): AccountRow {
  const { connector = '', account = connector } = row
  const id = `${connector}:${account}`
  const usual = { state: 'connected', via: 'token', way: 'token', since: 1, at: 1 } as const
  return { ...usual, ...row, id, connector, account }
}

/** Lets a test lock the device’s keychain for a while. */
function lockable(kept: MemoryKeychain, locked: boolean) {
  const keychain = {
    locked,
    all: kept.all,
    get: async (name: string) => open() && kept.get(name),
    set: async (name: string, key: string) => open() && kept.set(name, key),
    remove: async (name: string) => open() && kept.remove(name),
  }
  const open = () => {
    if (keychain.locked) throw new Error('The keychain is locked.')
    return true
  }
  return keychain as typeof keychain & MemoryKeychain
}

/** GitHub and Google as their connectors declare them, each through the program that signs it in. */
export function addProgramServices({ catalogue }: Pick<ConnectCode, 'catalogue'>) {
  const words = { logo: '', line: '', for: [], can: '', reads: '', how: '', effort: 2 }
  catalogue.addWords({ id: 'github', name: 'GitHub', ...words }, [])
  catalogue.addWays('github', [{ id: 'gh', label: 'gh', action: 'gh' }])
  catalogue.addWords({ id: 'google', name: 'Google', ...words }, [])
  catalogue.addWays('google', [{ id: 'gog', label: 'gog', action: 'gog' }])
}
