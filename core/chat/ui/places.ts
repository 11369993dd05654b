import { routeOf } from '#packages/ui'

/** Where Chat begins. */
export const HOME = '#/chat'

/** Where a chat is in the window. */
export function placeOf(chat: string): string {
  return `${HOME}/${routeOf(chat)}`
}
