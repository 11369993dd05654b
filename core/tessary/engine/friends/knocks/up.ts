import { log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { fresh } from '../upkeep/fresh.ts'
import { knocksAgain, sendKnock } from './knock-on.ts'
import { dropKnock } from './press.ts'
import { changeKnocks, knocksOf } from './records.ts'

/** The link is up: whoever knocked may have other computers now, and what nobody heard goes again. */
export async function knocksUp(n: FeatureState) {
  for (const { handle, root, head, dir } of knocksOf(n)) {
    const read = await fresh(n, handle, root, head)
    const knock = knocksOf(n).find((now) => now.handle === handle && now.dir === dir)
    if (!knock || knock.root !== root) continue
    if (read && 'left' in read) {
      dropKnock(n, handle, dir)
      log(n, 'a knock is gone: its person left the Tessary')
      continue
    }
    if (read && 'head' in read && read.head.seq > knock.head.seq) {
      changeKnocks(n, knock, { head: read.head })
    }
    await sendKnock(n, knock)
  }
  knocksAgain.start(n)
}
