import { present } from '#packages/contracts'
import { lab } from '../state/lab.ts'
import type { ChatAnswer, ClosedTab } from '../types/tabs.ts'
import { tabThing } from './address.ts'
import { endTab } from './end-tab.ts'
import { readTabs, takeOffTab } from './open-tabs.ts'
import { sideKey } from './side-of.ts'
import { closeSide, logUnkept, stopSide } from './sides.ts'

/** Ends what a tab holds and takes it off the list; `chat` is what becomes of the chat beside it. */
export async function closeTab(
  address: string,
  { chat }: { chat?: ChatAnswer } = {},
): Promise<ClosedTab> {
  const key = sideKey(address)
  // Or the agent beside it opens again what closes.
  if (chat && key) await stopSide(key).catch(logUnkept)
  await endTab(address)
  const experiment = await closeSide(address, chat).catch(logUnkept)
  takeOffTab(address)
  if (tabThing(address)?.kind === 'experiment') takeOffTab(`${address}/python`)
  lab().log(`lab: the tab ${address} closed`)
  return present({ ...readTabs(), kept: experiment })
}
