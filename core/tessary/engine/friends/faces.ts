import { present } from '#packages/contracts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Friend } from '../types/friends.ts'

/*
 * friends.json is written whole at each change. So each friend’s picture lies in a file of its own,
 * which is written when the picture is another; the record only names it.
 */

const FOLDER = 'faces'

/** By handle: the pictures as their files hold them. */
const writtenFaces = perState(() => new Map<string, string>())

/** A friend as friends.json holds them; their picture is written. */
export function withoutFace(n: FeatureState, friend: Friend): Friend {
  const { handle, pic } = friend
  if (pic === undefined) return friend
  const key = `${FOLDER}/${handle}`
  if (writtenFaces(n).get(handle) !== pic) {
    n.h.files.own().writeBytes(key, pic)
    writtenFaces(n).set(handle, pic)
  }
  return { ...friend, pic: key }
}

/** The same the other way round; a picture that can’t be read costs nobody the friend. */
export function withFace(n: FeatureState, friend: Friend): Friend {
  const { handle, pic } = friend
  if (pic !== `${FOLDER}/${handle}`) return friend
  const face = n.h.files.own().readBytes(pic)?.toString()
  if (face) writtenFaces(n).set(handle, face)
  return present({ ...friend, pic: face })
}

/** Removes the pictures that no record names any more. */
export function tidyFaces(n: FeatureState, friends: readonly Friend[]) {
  const handles = new Set(friends.filter(({ pic }) => pic).map(({ handle }) => handle))
  for (const handle of writtenFaces(n).keys()) {
    if (handles.has(handle)) continue
    n.h.files.own().remove(`${FOLDER}/${handle}`)
    writtenFaces(n).delete(handle)
  }
}
