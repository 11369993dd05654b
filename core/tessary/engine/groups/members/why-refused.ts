import { type ChainLink, type GroupChange, verifyFrom } from '#packages/contracts/tessary-crypto.ts'
import { chainOf, personOf } from '../../device/records.ts'
import { heldFriend } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { learnAll, learnt, type Who } from './chains.ts'
import { clashIn } from './clash.ts'

/** The lists of who signed that may have to be read, or read again, by what the check said. */
const UNKNOWN = [
  'signed by someone whose list isn’t held',
  // It may have come onto the list since, or have left it: only the whole list tells.
  'signed by a device not on their list',
]

/**
 * Why changes can’t continue a record; undefined when they can. A list is only read once all that
 * came before holds: whoever sends changes could name any number of people.
 */
export async function whyRefused(
  n: FeatureState,
  held: readonly GroupChange[],
  next: readonly GroupChange[],
  group: Pick<GroupFile, 'clash'> = {},
): Promise<string | undefined> {
  const read = new Set<string>()
  for (;;) {
    let signer: Who | undefined
    const checked = verifyFrom(held, next, (handle, root) => {
      signer = { handle, root }
      return devicesOf(n, group, signer)
    })
    if (checked.ok) return undefined
    if (!signer || !UNKNOWN.includes(checked.why) || read.has(signer.handle)) return checked.why
    read.add(signer.handle)
    await learnAll(n, [signer], { newest: true })
  }
}

/** The devices by which somebody’s changes are checked, those that left their list too. */
function devicesOf(n: FeatureState, group: Pick<GroupFile, 'clash'>, who: Who) {
  const links = knownLinks(n, group, who)
  const devices = new Map(
    links.flatMap((link) => link.devices.map((device) => [device.id, device])),
  )
  return devices.size > 0 ? [...devices.values()] : undefined
}

function knownLinks(n: FeatureState, group: Pick<GroupFile, 'clash'>, who: Who): ChainLink[] {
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

function isMe(n: FeatureState, { handle, root }: Who): boolean {
  return handle === personOf(n)?.handle && chainOf(n)[0]?.devices[0]?.id === root
}
