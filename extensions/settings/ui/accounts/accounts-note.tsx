import { Pill, useRead } from '#packages/ui'
import { changesAccounts } from './views.ts'

/** How many accounts need the person. That OpenRouter isn’t connected counts too, but may be meant. */
export function AccountsNote() {
  const { view } = useRead<{ ready: boolean; needYou: number }>('/settings/side', changesAccounts)
  const failed = view ? view.needYou - (view.ready ? 0 : 1) : 0
  if (failed === 0) return null
  return <Pill tone="warn">{failed === 1 ? '1 needs you' : `${failed} need you`}</Pill>
}
