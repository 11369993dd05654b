import { Press, request, usd } from '#packages/ui'
import type { RememberedPick } from '../../engine/models/picker.ts'

const ROUTER = 'openrouter'

/** What is left to pay with, when OpenRouter runs the model. */
export function Money({ models, balance }: { models: RememberedPick; balance: number }) {
  const answers = models.models.find(({ id }) => id === models.pick.model)
  if (answers?.provider?.id !== ROUTER) return
  return (
    <div className="chat-money">
      {usd(balance)} left on OpenRouter
      <Press kind="sm" label="Add money" onPress={() => request('POST', `/${ROUTER}/add-money`)} />
    </div>
  )
}
