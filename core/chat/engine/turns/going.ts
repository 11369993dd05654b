import type { SteeringHandle } from '#packages/agent'
import type { Named } from '#packages/contracts'
import type { TurnWords } from './turn-input.ts'

/** A turn or press of a chat while it runs. */
export interface Going {
  abort: AbortController
  /** A press takes no words. */
  steering?: SteeringHandle
  /** The phone whose words it holds: to its end it does only what that may ask for. */
  web?: Named
  /** Settled once the words that a turn began with are written down, or can’t be. */
  written: PromiseWithResolvers<void>
  /** The ends of jobs that the turn was told on its way. */
  told: TurnWords[]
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
    enter(chat: string, { steering, web }: Pick<Going, 'steering' | 'web'> = {}): Going {
      const running = {
        abort: new AbortController(),
        steering,
        web,
        written: Promise.withResolvers<void>(),
        told: [],
        ended: Promise.withResolvers<void>(),
      }
      // A turn that work woke has nobody who waits for its words.
      running.written.promise.catch(() => {})
      chats.set(chat, running)
      return running
    },
    leave(chat: string) {
      const running = chats.get(chat)
      chats.delete(chat)
      running?.ended.resolve()
    },
    /** Once what runs now has ended. */
    ended: async (chat: string) => chats.get(chat)?.ended.promise,
    abortAll() {
      for (const { abort } of chats.values()) abort.abort()
    },
  }
}
