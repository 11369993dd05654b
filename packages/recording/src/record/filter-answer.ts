import type { Mask } from '../types/index.ts'
import type { Shape } from './read-only.ts'
import { figmaAnswer } from './shapes/figma.ts'
import { telegramAnswer } from './shapes/telegram.ts'

/** The answer with the chats, people and files of the mask’s table alone. */
export function filterAnswer(shape: Shape, url: string | URL, body: unknown, mask: Mask): unknown {
  const { pathname } = new URL(url)
  if (shape === 'figma') return figmaAnswer(pathname, body, mask)
  return telegramAnswer(pathname.slice(pathname.lastIndexOf('/') + 1), body, mask)
}
