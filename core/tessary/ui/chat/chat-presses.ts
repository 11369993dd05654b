import { type Reading, request, routeOf } from '#packages/ui'
import type { ChatShown } from '../views.ts'

/** The path on the door of a chat, or of what is in it. */
export function chatPath(chat: string, ...more: string[]): string {
  return `/tessary/chats/${routeOf(chat, ...more)}`
}

export type ChatPresses = ReturnType<typeof chatPresses>

/** What can be done in a chat. Each is answered with the chat as it is then. */
export function chatPresses(
  chat: string,
  /** The part of it that is shown. */
  query: string,
  { show }: Pick<Reading<ChatShown>, 'show'>,
) {
  async function press(act: string, body: object = {}) {
    show(await request<ChatShown>('POST', chatPath(chat, act) + query, body))
  }
  return {
    chat,
    say: (words: string, files: string[], reply?: string) => press('say', { words, files, reply }),
    read: () => press('read'),
    react: (id: string, emoji: string) => press('react', { id, emoji }),
    forget: (id: string) => press('forget', { id }),
  }
}
