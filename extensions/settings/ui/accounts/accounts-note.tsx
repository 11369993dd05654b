import { Pill, useRead } from '#packages/ui'
import { changesAccounts } from './views.ts'

/** How many accounts need the person. */
export function AccountsNote() {
  const { view } = useRead<{ needYou: number }>('/settings/side', changesAccounts)
  if (!view?.needYou) return null
  return <Pill tone="warn">{view.needYou === 1 ? '1 needs you' : `${view.needYou} need you`}</Pill>
}
