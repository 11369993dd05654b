import { List, useRead } from '#packages/ui'
import type { AccountsPage, HelperRow } from '../../../engine/types.ts'
import { changesAccounts } from '../views.ts'
import { CodingHelper } from './coding-helper.tsx'

/** The coding helpers that can be had here, each with what is to do for it. */
export function HelperList({ accounts, only }: { accounts: AccountsPage; only?: string }) {
  const { view: helpers, show } = useRead<HelperRow[]>('/settings/helpers', changesAccounts)
  return (
    <List label="Coding helpers">
      {helpers?.flatMap((helper) => {
        const plan = accounts.catalogue.find(({ id }) => id === helper.id)
        if (!plan || (only && only !== plan.id)) return []
        return <CodingHelper key={helper.id} helper={helper} plan={plan} onChange={show} />
      })}
    </List>
  )
}
