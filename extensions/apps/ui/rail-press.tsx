import { call, Press } from '#packages/ui'
import { usePins } from './views.ts'

/** Puts an extension on the rail, or takes it off. */
export function RailPress({ id, short }: { id: string; short?: true }) {
  const pins = usePins()
  if (!pins) return
  const isPinned = pins.includes(id)
  const [pin, unpin] = short ? ['Pin', 'Unpin'] : ['Pin to the rail', 'Take off the rail']
  return (
    <Press
      label={isPinned ? unpin : pin}
      kind="sm"
      onPress={() => call('apps.rail', { action: isPinned ? 'unpin' : 'pin', app: id })}
    />
  )
}
