import type { ChainLink, GroupMember } from '#packages/contracts/tessary-crypto.ts'
import { fewAtATime } from '#packages/engine'
import { readList } from '../../list/read-list.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/*
 * The whole device lists of group members, as the relay has them. They are read while other work on
 * groups waits, so a list that can’t be had isn’t asked for again at once.
 */

const AGAIN_MS = 60_000

interface Read {
  at: number
  /** Absent when it couldn’t be read, or doesn’t hold. */
  links?: readonly ChainLink[]
}

const reads = perState(() => new Map<string, Read>())

export type Who = Pick<GroupMember, 'handle' | 'root'>

/** The list that was read of somebody, if any. */
export function learnt(n: FeatureState, who: Who): readonly ChainLink[] | undefined {
  return reads(n).get(readKey(who))?.links
}

/** Reads the lists of several people, a few at a time; with `newest` also those that are known. */
export async function learnAll(n: FeatureState, people: readonly Who[], { newest = false } = {}) {
  const each = new Map(people.map((who) => [readKey(who), who]))
  await fewAtATime([...each.values()], (who) => learn(n, who, newest))
}

/** What couldn’t be read is asked for again at once. */
export function forgetFailures(n: FeatureState) {
  for (const [key, { links }] of reads(n)) if (!links) reads(n).delete(key)
}

export function forgetLearnt(n: FeatureState) {
  reads(n).clear()
}

async function learn(n: FeatureState, who: Who, newest: boolean) {
  const lastRead = reads(n).get(readKey(who))
  const isRecent = lastRead && Math.abs(n.sw.now() - lastRead.at) < AGAIN_MS
  if (isRecent || (lastRead?.links && !newest)) return
  const after = lastRead?.links?.at(-1)
  const read = await readList(n, who.handle, { root: who.root, after })
  reads(n).set(readKey(who), { at: n.sw.now(), links: read?.links ?? lastRead?.links })
}

function readKey({ handle, root }: Who) {
  return `${handle} ${root}`
}
