import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { bound } from '../bound.ts'
import { serviceCalled } from '../service-called.ts'

interface Named {
  connector: string
  account?: string
}

export const fn = defineFunction({
  name: 'connectors.remove',
  tier: 'action',
  says: 'Disconnect a connector, or one of its accounts (`account`); its key is forgotten, and once its last account goes its functions leave the catalogue',
  input: z.object({ connector: z.string().min(1), account: z.string().min(1).optional() }),
  effect: ['deletes'],
  story: {
    doing: (given) => `Disconnecting ${accountWords(given)}`,
    done: (given) => `Disconnected ${accountWords(given)}`,
  },
  async run({ connector, account }) {
    const { services, own } = bound()
    const service = serviceCalled(connector)
    if (!service) {
      await own.remove(connector)
      return { summary: `${connector} is disconnected, and its functions are gone.` }
    }
    await services.disconnect(service.id, account)
    const remaining = services.accountIds(service.id)?.length ?? 0
    const others = remaining
      ? ` ${remaining} other account${remaining === 1 ? ' is' : 's are'} still connected.`
      : ''
    const what = accountWords({ connector, account })
    return { summary: `${what} is disconnected. Its key is forgotten.${others}` }
  },
})

function accountWords({ connector, account }: Named) {
  const name = serviceCalled(connector)?.name ?? connector
  return account ? `${name} (${account})` : name
}
