import { notBuilt } from '../../not-built.ts'
import type { AttachedScreen, CardOf, PlayPeer, PlayView } from '../../types/play.ts'

/** A card as the window reads it: what changed since `rev`, and with `raw` the bytes since a count. */
export function readTool(
  tool: string,
  options: CardOf & { rev?: number; epoch?: number; raw?: number } = {},
): PlayView {
  return notBuilt('a card’s view', tool, options)
}

/** Puts a window on a session’s screen; it is brought to the present at once. */
export function attachScreen(key: string, peer: PlayPeer): AttachedScreen {
  return notBuilt('a window on a card', key, peer)
}
