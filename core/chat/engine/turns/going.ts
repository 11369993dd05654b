import type { SteeringHandle } from '#packages/agent'

/** A turn or press of a chat while it runs. */
export interface Going {
  abort: AbortController
  /** A press takes no words. */
  steering?: SteeringHandle
}

export type GoingChats = ReturnType<typeof goingChats>

/**
 * The chats in which something runs. One is entered before the first wait of its turn and left at
 * the very end, so a chat never runs two turns at once.
 */
export function goingChats() {
  const chats = new Map<string, Going & { ended: PromiseWithResolvers<void> }>()

  return {
    get: (chat: string): Going | undefined => chats.get(chat),
    enter(chat: string, steering?: SteeringHandle): Going {
      const going = { abort: new AbortController(), steering, ended: Promise.withResolvers<void>() }
      chats.set(chat, going)
      return going
    },
    leave(chat: string) {
      const going = chats.get(chat)
      chats.delete(chat)
      going?.ended.resolve()
    },
    /** Once what runs now has ended. */
    ended: async (chat: string) => chats.get(chat)?.ended.promise,
    abortAll() {
      for (const { abort } of chats.values()) abort.abort()
    },
  }
}
