import type { MessagePart } from '#packages/contracts/tessary-crypto.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/*
 * The files of messages that wait for their group’s record. Their writer has sent them and doesn’t
 * do so again before one of both was off, so they wait too; after a stop here all comes anew.
 */

/** What a frame brought: all files that came with a message, or a part of one. */
interface Ahead {
  id: string
  data?: unknown
  part?: MessagePart
}

/** Each is up to 4 MiB. */
const MOST = 16

const ahead = perState(() => ({ frames: [] as Ahead[] }))

export function holdAhead(n: FeatureState, frame: Ahead) {
  ahead(n).frames = [...ahead(n).frames, frame].slice(-MOST)
}

export function isAhead(n: FeatureState, message: string): boolean {
  return ahead(n).frames.some(({ id }) => id === message)
}

/** What came for a message whose turn it is; it is held no longer. */
export function takeAhead(n: FeatureState, message: string): Ahead[] {
  const { frames } = ahead(n)
  ahead(n).frames = frames.filter(({ id }) => id !== message)
  return frames.filter(({ id }) => id === message)
}
