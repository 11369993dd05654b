import { count } from '#packages/contracts'
import { Press, request, useRead } from '#packages/ui'
import type { AccountState } from '../../engine/types.ts'
import { changesModels } from '../views.ts'

/** How long the money on OpenRouter lasts, and more of it. */
export function RouterAccount() {
  const { view: account, show } = useRead<AccountState>('/openrouter', changesModels)
  if (account?.state !== 'connected') return
  const { lasts, adding } = account
  const enough = [
    lasts.messages > 0 && count(lasts.messages, 'message'),
    lasts.pictures > 0 && count(lasts.pictures, 'picture'),
  ].filter(Boolean)
  return (
    <div className="models-presses">
      {enough.length > 0 && <span>{`Enough for about ${enough.join(' or ')}`}</span>}
      <Press
        label={adding ? 'Waiting for your money' : 'Add money'}
        kind="sm"
        on={!adding}
        onPress={async () => show(await request('POST', '/openrouter/add-money'))}
      />
    </div>
  )
}
