import { FRAME_WINDOW_MS, type Frame, isHandle, isRecord } from '#packages/contracts'
import type { ChainDevice, ChainLink } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf } from '../../device/records.ts'
import { lastN } from '../../frames/numbers.ts'
import { count } from '../../frames/send.ts'
import { takeFrame } from '../../frames/take-frame.ts'
import { rootOf } from '../../list/checked-head.ts'
import { readList } from '../../list/read-list.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { meAs } from '../root-for.ts'

/** Somebody who isn’t known here, with what they sent. */
export interface Stranger {
  handle: string
  root: string
  /** Their whole list, and its newest link. */
  links: readonly ChainLink[]
  head: ChainLink
  device: ChainDevice
  body: Record<string, unknown>
}

/**
 * Takes an acceptance or a knock, of somebody whose device list has to be read first. `may` says
 * which of their devices can send it. What isn’t taken is counted.
 */
export async function fromStranger(
  n: FeatureState,
  frame: Frame,
  may: (device: ChainDevice) => boolean,
): Promise<Stranger | undefined> {
  const { kind, handle } = frame
  if (!meAs(n) || frame.to !== deviceOf(n)?.id || !n.secret) return refuse('not for this Mac')
  if (!isHandle(handle) || handle === meAs(n)?.handle) return refuse(kind)
  // So that an old frame costs no reading.
  if (Math.abs(n.sw.wall() - frame.at) > FRAME_WINDOW_MS) return refuse('stale')
  if (frame.n <= lastN(n, frame.from)) return refuse('replay')

  const read = await readList(n, handle)
  if (!read) return refuse(kind)
  const { links, head } = read
  const device = head.devices.find(({ id }) => id === frame.from)
  if (!device || !may(device)) return refuse('untrusted')
  const body = takeFrame(n, device, frame)
  if (body === undefined) return undefined

  const me = meAs(n)
  const root = rootOf(links)
  if (!isRecord(body) || !me || !root) return refuse(kind)
  if (!isPerson(body.from, { handle, root }) || !isPerson(body.to, me)) return refuse(kind)
  return { handle, root, links, head, device, body }

  function refuse(reason: string) {
    count(n, reason)
    return undefined
  }
}

function isPerson(value: unknown, { handle, root }: { handle: string; root: string }): boolean {
  return isRecord(value) && value.handle === handle && value.root === root
}
