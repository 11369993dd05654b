import { Press, request, usd } from '#packages/ui'
import type { RememberedPick } from '../../engine/models/picker.ts'
import type { HomeView } from './home-view.ts'

const ROUTER = 'openrouter'

/** What is left to pay with, when OpenRouter runs the model. */
export function Money(props: { models: RememberedPick; home: HomeView }) {
  const { models, home } = props
  const answers = models.models.find(({ id }) => id === models.pick.model)
  if (answers?.provider?.id !== ROUTER) return
  return (
    <div className="chat-money">
      {home.untold ? 'Paid on OpenRouter' : `${usd(home.balance)} left on OpenRouter`}
      <Press kind="sm" label="Add money" onPress={() => request('POST', `/${ROUTER}/add-money`)} />
    </div>
  )
}
