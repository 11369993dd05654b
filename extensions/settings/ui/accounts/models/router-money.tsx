import { count, usd } from '#packages/contracts'
import { Press, Pulse } from '#packages/ui'
import { pressRouter, useRouter } from './router.ts'

/** What is left on the OpenRouter account, and how long that lasts. */
export function RouterMoney() {
  const { view: account, show } = useRouter()
  if (!account) return <Pulse>Asking OpenRouter</Pulse>
  if (account.state !== 'connected') return null
  const { balance, lasts, adding } = account
  const enough = [
    lasts?.messages && count(lasts.messages, 'message'),
    lasts?.pictures && count(lasts.pictures, 'picture'),
  ].filter(Boolean)
  return (
    <>
      <span>
        {balance === undefined ? 'It doesn’t tell what is left.' : `${usd(balance)} left`}
        {enough.length > 0 && `: enough for about ${enough.join(' or ')}`}
      </span>
      <Press
        label={adding ? 'Waiting for your money' : 'Add money'}
        kind="sm"
        on={!adding}
        onPress={async () => show(await pressRouter('add-money'))}
      />
    </>
  )
}
