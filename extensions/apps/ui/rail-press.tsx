import { call, Press, tell } from '#packages/ui'
import { usePins } from './views.ts'

/** Puts an extension on the rail, or takes it off. In a list it is short, and called by whose it is. */
export function RailPress({ id, of }: { id: string; of?: string }) {
  const pins = usePins()
  if (!pins) return
  const isPinned = pins.includes(id)
  const [pin, unpin] = of ? ['Pin', 'Unpin'] : ['Pin to the rail', 'Take off the rail']
  // It stands in rows and heads, which have no room for why it failed.
  return (
    <Press
      label={isPinned ? unpin : pin}
      name={of && `${isPinned ? unpin : pin} ${of}`}
      kind="sm"
      onPress={() => tell(call('apps.rail', { action: isPinned ? 'unpin' : 'pin', app: id }))}
    />
  )
}
