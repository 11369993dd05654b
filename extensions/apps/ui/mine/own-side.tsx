import type { OwnScreenProps } from '#packages/ui'
import { useOwn } from '../views.ts'
import { OwnFacts } from './own-facts.tsx'

/** Beside the thread of one that is being made: what it is by now. */
export function OwnSide({ route }: OwnScreenProps) {
  const { own } = useOwn(route)
  if (own?.kind !== 'made') return
  return (
    <div className="apps-side">
      <OwnFacts own={own} />
    </div>
  )
}
