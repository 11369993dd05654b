import { type OwnScreenProps, partsOf } from '#packages/ui'
import { DevicesSide } from '../devices/index.tsx'
import { DEVICES, tabAt } from '../places.ts'
import { tabThing } from '../tab-rules.ts'
import { useTessary } from '../views.ts'
import { FriendSide } from './friend-side.tsx'
import { GroupSide } from './group-side.tsx'

/** What there is to know of the person or group on the Stage. */
export function TessarySide({ route, go }: OwnScreenProps) {
  const reading = useTessary()
  const { view } = reading
  const parts = partsOf(route)
  if (!view) return
  if (parts[0] === DEVICES) return <DevicesSide parts={parts.slice(1)} view={view} />
  const thing = tabThing(tabAt(parts))
  if (thing?.kind === 'friend') {
    const friend = view.friends.find(({ handle }) => handle === thing.handle)
    return friend && <FriendSide key={friend.handle} friend={friend} reading={reading} go={go} />
  }
  if (thing?.kind === 'group') {
    const group = view.groups.find(({ id }) => id === thing.id)
    return group && <GroupSide key={group.id} group={group} reading={reading} view={view} go={go} />
  }
}
