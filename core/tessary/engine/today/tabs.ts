import { keepThere, type PeopleTabs, tabsFrom, tabThing } from '../../ui/tab-rules.ts'
import { personOf } from '../device/records.ts'
import { heldFriend } from '../friends/records.ts'
import { heldGroup } from '../groups/records.ts'
import type { FeatureState } from '../types/feature-state.ts'

const KEY = 'tabs'

/** The open tabs of the people screen, without those whose person or group is gone. */
export function readTabs(n: FeatureState): PeopleTabs {
  const tabs = tabsFrom(n.h.state.get<unknown>(KEY, null))
  return keepThere(tabs, (tab) => isThere(n, tab))
}

export function writeTabs(n: FeatureState, body: unknown): PeopleTabs {
  const tabs = keepThere(tabsFrom(body), (tab) => isThere(n, tab))
  if (tabs.tabs.length > 0) n.h.state.set(KEY, tabs)
  else forgetTabs(n)
  return tabs
}

export function forgetTabs(n: FeatureState) {
  n.h.state.del(KEY)
}

/** Whether what a tab names stands here now. */
function isThere(n: FeatureState, tab: string): boolean {
  const thing = tabThing(tab)
  switch (thing?.kind) {
    case 'self':
      return personOf(n) !== undefined
    case 'friend':
      return heldFriend(n, thing.handle) !== undefined
    case 'knock':
      return n.on.hasKnock(thing.handle)
    case 'group':
      return heldGroup(n, thing.id) !== undefined
    default:
      return false
  }
}
