import { notBuilt } from '../not-built.ts'
import type { Mask } from '../types/index.ts'
import type { Shape } from './read-only.ts'

/** The answer with the chats, people and files of the mask’s table alone. */
export function filterAnswer(shape: Shape, url: string | URL, body: unknown, mask: Mask): unknown {
  return notBuilt('filterAnswer', shape, url, body, mask)
}
