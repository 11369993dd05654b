import {
  type ChainLink,
  linkHash,
  shapeOf,
  verifyChain,
  verifyLink,
} from '#packages/contracts/tessary-crypto.ts'

/** What is held already of a person’s list. */
export interface HeldList {
  /** The id of its first device: the key that they are known by. */
  root?: string
  /** A link that was checked before: a list that goes on from it is only checked from there on. */
  after?: ChainLink
}

/** The head of a list that holds together and is that handle’s, and begins with that root. */
export function checkedHead(
  handle: string,
  links: unknown,
  { root, after }: HeldList = {},
): ChainLink | undefined {
  const head =
    Array.isArray(links) && after && follows(links, after) ? headFrom(links, after) : headOf(links)
  if (head?.handle !== handle) return undefined
  return root === undefined || rootOf(links) === root ? head : undefined
}

/** The id of the first device of a list, whatever that is. */
export function rootOf(links: unknown): string | undefined {
  const [first] = Array.isArray(links) ? (links as (ChainLink | null)[]) : []
  return first?.devices?.[0]?.id
}

/** Whether a list goes on from a link that is held, or ends with it. */
export function follows(links: readonly ChainLink[], held: ChainLink): boolean {
  const same = links[held.seq - 1]
  return shapeOf(same).ok && linkHash(same as ChainLink) === linkHash(held)
}

function headOf(links: unknown): ChainLink | undefined {
  const checked = verifyChain(links)
  return checked.ok ? checked.head : undefined
}

function headFrom(links: readonly ChainLink[], after: ChainLink): ChainLink | undefined {
  let head = after
  for (const link of links.slice(after.seq)) {
    if (!verifyLink(link, head).ok) return undefined
    head = link
  }
  return head
}
