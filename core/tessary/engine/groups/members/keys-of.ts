import {
  type ChainLink,
  type GroupChange,
  type GroupKeys,
  memberOf,
  verifyFrom,
} from '#packages/contracts/tessary-crypto.ts'
import { chainOf, personOf } from '../../device/records.ts'
import { heldFriend } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { learnAll, learnt, type Who } from './chains.ts'
import { clashIn } from './clash.ts'

/**
 * Why changes can’t continue a record; undefined when they can. Before it looks, it reads the lists
 * of those who signed and aren’t known here.
 */
export async function whyRefused(
  n: FeatureState,
  held: readonly GroupChange[],
  next: readonly GroupChange[],
  group: Pick<GroupFile, 'clash'> = {},
): Promise<string | undefined> {
  const signers = signersOf(held, next)
  await learnAll(
    n,
    signers.filter((who) => !isKnown(n, who)),
  )
  const checked = verifyFrom(held, next, keysOf(n, group))
  if (checked.ok) return undefined
  if (checked.why !== 'signed by a device not on their list') return checked.why

  // It may have come onto the list since, or have left it: only the whole list, read now, tells.
  await learnAll(n, signers, { newest: true })
  const again = verifyFrom(held, next, keysOf(n, group))
  return again.ok ? undefined : again.why
}

/** The devices by which changes of a group are checked, those that left their lists too. */
function keysOf(n: FeatureState, group: Pick<GroupFile, 'clash'>): GroupKeys {
  return (handle, root) => {
    const links = linksOf(n, group, { handle, root })
    const devices = new Map(
      links.flatMap((link) => link.devices.map((device) => [device.id, device])),
    )
    return devices.size > 0 ? [...devices.values()] : undefined
  }
}

function linksOf(n: FeatureState, group: Pick<GroupFile, 'clash'>, who: Who): ChainLink[] {
  const { handle, root } = who
  const friend = heldFriend(n, handle)
  const clash = clashIn(group, handle)
  return [
    ...(learnt(n, who) ?? []),
    ...(isMe(n, who) ? chainOf(n) : []),
    ...(friend?.root === root ? [friend.head] : []),
    ...(clash?.root === root && clash.head ? [clash.head] : []),
  ]
}

/** Each with the root that the record gives them where they sign. */
function signersOf(held: readonly GroupChange[], next: readonly GroupChange[]): Who[] {
  const [first] = next
  let before = first && held[first.seq - 2]
  return next.flatMap((change) => {
    const signer = memberOf(before ?? change, change.by.handle)
    before = change
    return signer ?? []
  })
}

function isKnown(n: FeatureState, who: Who): boolean {
  return isMe(n, who) || heldFriend(n, who.handle)?.root === who.root
}

function isMe(n: FeatureState, { handle, root }: Who): boolean {
  return handle === personOf(n)?.handle && chainOf(n)[0]?.devices[0]?.id === root
}
