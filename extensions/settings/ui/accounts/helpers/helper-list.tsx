import { List, useRead } from '#packages/ui'
import type { AccountsPage, HelperRow } from '../../../engine/types.ts'
import { changesAccounts } from '../views.ts'
import { CodingHelper } from './coding-helper.tsx'

/** The coding helpers that can be had here, each with what is to do for it. */
export function HelperList(props: {
  accounts: AccountsPage
  only?: string
  /** Leads to a helper’s own page, once its plan is connected. */
  onPick?(id: string): void
}) {
  const { accounts, only, onPick } = props
  const { view: helpers, show } = useRead<HelperRow[]>('/settings/helpers', changesAccounts)
  return (
    <List label="Coding helpers">
      {helpers?.flatMap((helper) => {
        const plan = accounts.catalogue.find(({ id }) => id === helper.id)
        if (!plan || (only && only !== plan.id)) return []
        const connected = accounts.providers.some(({ id }) => id === plan.id)
        return (
          <CodingHelper
            key={plan.id}
            helper={helper}
            plan={plan}
            onChange={show}
            onClick={connected && onPick ? () => onPick(plan.id) : undefined}
          />
        )
      })}
    </List>
  )
}
