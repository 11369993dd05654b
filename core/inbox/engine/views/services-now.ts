import { present as compact } from '#packages/contracts'
import { lookOf } from '../looks/look-rows.ts'
import { source } from '../sources/source.ts'
import type { ServiceLine } from '../types.ts'

/** How the services that the Inbox reads stand, each with its accounts. */
export async function servicesNow(): Promise<ServiceLine[]> {
  const services = await source().connected()
  return Promise.all(services.map(serviceLine))
}

async function serviceLine(id: string): Promise<ServiceLine> {
  const sourceAccounts = await Promise.try(() => source().accounts(id)).catch(() => [])
  if (!sourceAccounts.length) return { id, state: lookOf(id)?.error ? 'stopped' : 'connected' }

  const accounts = sourceAccounts.map(({ id: account, who }, index) => {
    const { error, at } = lookOf(id, account, index === 0) ?? {}
    const state = error ? ('stopped' as const) : ('connected' as const)
    return compact({ id: account, who: who || account, state, error, lastLook: at })
  })
  const stopped = accounts.every(({ state }) => state === 'stopped')
  return { id, state: stopped ? 'stopped' : 'connected', accounts }
}
