import { isRecord } from '#packages/contracts'
import {
  type ChainDevice,
  type ChainLink,
  headOf,
  linkHash,
  verifyLink,
} from '#packages/contracts/tessary-crypto.ts'

export interface Answer {
  status: number
  body?: object
}

export function refusal(status: number, error: string): Answer {
  return { status, body: { error } }
}

/** The device lists that a relay holds, one for each handle. */
export function deviceLists() {
  const lists = new Map<string, ChainLink[]>()
  /** Lists that ended, whose handles others took since. */
  const past: ChainLink[][] = []

  function ownerOf(device: string): { handle: string; device: ChainDevice } | undefined {
    for (const [handle, links] of lists) {
      const ownDevice = headOf(links)?.devices.find(({ id }) => id === device)
      if (ownDevice) return { handle, device: ownDevice }
    }
    return undefined
  }

  return {
    lists,
    ownerOf,
    byRoot: (root: string) =>
      [...lists.values(), ...past].findLast((links) => links[0]?.devices[0]?.id === root),

    /** Gives a free handle to whoever signed its first link. */
    claim(handle: unknown, link: unknown): Answer {
      const checked = verifyLink(link)
      if (!checked.ok) return refusal(400, checked.why)
      const first = link as ChainLink
      if (first.handle !== handle) return refusal(400, 'another handle')
      const olderList = lists.get(first.handle)
      if (olderList && !headOf(olderList)?.ended) return refusal(409, 'that handle is taken')
      if (ownerOf(first.by)) return refusal(409, 'that device is already known')
      if (olderList) past.push(olderList)
      lists.set(first.handle, [first])
      return { status: 201, body: {} }
    },

    next(handle: string, link: unknown): Answer {
      const list = lists.get(handle)
      const head = list && headOf(list)
      const follows = isRecord(link) && link.prev === (head ? linkHash(head) : '')
      if (!follows) return refusal(409, 'the list moved on')
      const checked = verifyLink(link, head)
      if (!checked.ok) return refusal(400, checked.why)
      const nextLink = link as unknown as ChainLink
      if (nextLink.handle !== handle) return refusal(400, 'another handle')
      lists.set(handle, [...(list ?? []), nextLink])
      return { status: 200, body: {} }
    },
  }
}

export type DeviceLists = ReturnType<typeof deviceLists>
