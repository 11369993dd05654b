import type { StoreReach } from '../../engine/types/store.ts'
import { ReachFacts } from '../reach-facts.tsx'

const INTERNET = { ours: 'The Tessary answers for what it sends', yes: 'Yes', no: 'No' }

export function StoreReachFacts({ reach }: { reach: StoreReach }) {
  const { internet, places, functions, writes, deletes, sends, spends } = reach
  const answer = internet === 'ours' ? internet : internet ? 'yes' : 'no'
  return (
    <ReachFacts
      facts={{ Internet: INTERNET[answer], Functions: `${functions}` }}
      places={places}
      does={{
        'Makes or changes': writes,
        Deletes: deletes,
        'Sends for you': sends,
        'May cost money': spends,
      }}
    />
  )
}
