import { present } from '#packages/contracts'
import { lab } from '../state/lab.ts'
import { stopTurn } from '../turns/turn-in.ts'
import type { ChatAnswer, ClosedTab, OpenTabs } from '../types/tabs.ts'
import { tabThing } from './address.ts'
import { endTab } from './end-tab.ts'
import { readTabs, writeTabs } from './open-tabs.ts'
import { sideKey } from './side-of.ts'
import { closeSide } from './sides.ts'

/** Ends what a tab holds and takes it off the list; `chat` is what becomes of the chat beside it. */
export async function closeTab(
  address: string,
  { chat }: { chat?: ChatAnswer } = {},
): Promise<ClosedTab> {
  const { log } = lab()
  const key = sideKey(address)
  // Or the agent beside it opens again what closes.
  if (chat && key) stopTurn(key)
  await endTab(address)
  const experiment = await closeSide(address, chat).catch((error) => {
    log('lab: the chat beside a closed tab wasn’t kept', error)
    return undefined
  })
  const others = withoutTab(readTabs(), address)
  const isExperiment = tabThing(address)?.kind === 'experiment'
  const open = isExperiment ? withoutTab(others, `${address}/python`) : others
  writeTabs(open)
  log(`lab: the tab ${address} closed`)
  return present({ ...open, kept: experiment })
}

/** When the tab in front goes, the next one comes to the front, else the one before. */
function withoutTab({ tabs, front }: OpenTabs, address: string): OpenTabs {
  const at = tabs.indexOf(address)
  return {
    tabs: tabs.filter((tab) => tab !== address),
    front: front === address ? (tabs[at + 1] ?? tabs[at - 1] ?? null) : front,
  }
}
