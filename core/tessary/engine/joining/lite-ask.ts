import { type ChainDevice, extendsChain, liteRootOf } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { changed, log } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import { checkedHead } from '../list/checked-head.ts'
import { servedList } from '../list/served.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { AskedPhone, LiteAsk } from '../types/pairing.ts'
import { ownIn } from './own-in.ts'
import { makeBackupKey, trustLiteRoot } from './signed-in-by-phone.ts'
import { haltLite } from './stop-lite.ts'
import { takeHandle } from './take-handle.ts'

/*
 * What becomes of an ask to a phone. Only the handle’s list counts: the phone’s own answer may be
 * lost, or come before the list has this computer.
 */

/** Whether the ask still waits: it may be stopped or replaced during any wait. */
export function isAsking(n: FeatureState, lite: LiteAsk): boolean {
  return n.lite === lite && lite.state === 'asked' && !n.closed.aborted
}

/** Reads the handle’s list, on which the phone puts this computer. */
export async function readLite(n: FeatureState, lite: LiteAsk, asked: AskedPhone) {
  if (!isAsking(n, lite)) return
  const links = await servedList(n, lite.handle).catch(() => undefined)
  if (!links || !isAsking(n, lite)) return
  if (!checkedHead(lite.handle, links) || !extendsChain(asked.chain, links)) {
    log(
      n,
      'the list read for a lite handle doesn’t follow the one read before: this Mac keeps waiting',
    )
    return
  }
  asked.chain = links

  const ownDevice = ownIn(n, lite.handle, links)
  if (ownDevice?.kind === 'mac' && links[ownDevice.since - 1]?.by === asked.root.id) {
    joinLite(n, lite, asked, ownDevice)
  } else if (!liteRootOf(links)) {
    endAsk(n, lite, 'not-lite')
  }
}

function joinLite(n: FeatureState, lite: LiteAsk, asked: AskedPhone, { since }: ChainDevice) {
  trustLiteRoot(n, asked.chain, asked.name)
  takeHandle(n, lite.handle, asked.chain, lite)
  lite.v = since
  log(n, `joined as @${lite.handle}, signed in by a phone as v${since}`)
  endAsk(n, lite, 'joined')
  reconcile(n)
  void background(n, 'making the backup’s key', async () => {
    if (!(await makeBackupKey(n))) return
    lite.backup = true
    changed(n)
  })
}

export function endAsk(n: FeatureState, lite: LiteAsk, state: LiteAsk['state']) {
  lite.state = state
  haltLite(n)
  changed(n)
}
