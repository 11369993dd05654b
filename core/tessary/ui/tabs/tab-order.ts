import type { PeopleTabs } from '../tab-rules.ts'

/** With that tab in front: where it stands already, else as the last. */
export function withTab({ tabs }: PeopleTabs, tab: string): PeopleTabs {
  return { tabs: tabs.includes(tab) ? tabs : [...tabs, tab], front: tab }
}

/** Without that tab; the one beside it comes to the front when it was there. */
export function withoutTab({ tabs, front }: PeopleTabs, tab: string): PeopleTabs {
  const at = tabs.indexOf(tab)
  const rest = tabs.filter((one) => one !== tab)
  return { tabs: rest, front: front === tab ? (rest[at] ?? rest[at - 1] ?? null) : front }
}
