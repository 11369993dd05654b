import { present } from '#packages/contracts'
import { withForm } from '../../device/form.ts'
import { send } from '../../frames/send.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { sealable } from '../devices.ts'

/**
 * Says hello to a friend’s devices, once each time the link is up; to `only` that one if given. An
 * answer to their hello (`back`) always goes, and is never answered itself.
 */
export function greetFriend(n: FeatureState, friend: Friend, only?: string, back = false) {
  const me = withForm(n)
  if (!me || friend.state !== 'pinned' || friend.vouched !== undefined) return
  const { name, form, system } = me
  const hello = present({ name, kind: 'mac', form, system, back: back || undefined })
  for (const device of sealable(friend.head)) {
    if (only !== undefined && device.id !== only) continue
    const presence = n.friendsOn.get(device.id)
    if (presence?.greeted && !back) continue
    if (send(n, device, 'hello', hello) === undefined) continue
    const { on = false, seen = 0 } = presence ?? {}
    n.friendsOn.set(device.id, { on, seen, greeted: true })
  }
}
