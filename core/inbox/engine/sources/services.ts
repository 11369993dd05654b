import { services } from '#connectors/src'
import type { Engine } from '#packages/engine'
import { connectorOf, READ_OF, READS } from '../shared.ts'
import type { InboxSource } from '../types.ts'

/** The person’s connected accounts. */
export function servicesSource(e: Engine): InboxSource {
  const { started, connected, accounts, ...readers } = services(e)
  return {
    ...readers,
    async connected() {
      await started()
      return readable(connected())
    },
    accounts: (service) => accounts(connectorOf(service)),
  }
}

/** The services that the Inbox reads of the connected ones: Google is read as mail and as calendar. */
export function readable(connectors: string[]): string[] {
  const all = connectors.flatMap((connector) => READ_OF[connector] ?? connector)
  return [...new Set(all)].filter((service) => READS.includes(service))
}
