import { saidWith } from '#packages/agent'
import type { ChatEntries } from '../chats/chats.ts'
import type { Press } from './press.ts'
import type { TurnWords } from './turn-input.ts'

interface HeldPress {
  press: Press
  /** The entry that shows it until it runs. */
  entry: string
  done: PromiseWithResolvers<void>
}

type Held = TurnWords | HeldPress

/**
 * What waits until a chat can take its next turn: what the person wrote or pressed while nothing
 * could be told of it, and the ends of jobs. The person’s words are in sight meanwhile.
 */
export function heldBack({ add, sessions }: Pick<ChatEntries, 'add' | 'sessions'>) {
  const queues = new Map<string, Held[]>()

  function hold(chat: string, held: Held) {
    queues.set(chat, [...(queues.get(chat) ?? []), held])
  }

  function show(chat: string, text: string, files?: string[], shown?: string) {
    return add({ kind: 'user', chat, steer: {}, ...saidWith(text, files, shown).fields }).id
  }

  return {
    words(chat: string, said: TurnWords) {
      hold(chat, { ...said, entry: show(chat, said.text, said.files) })
    },
    end: (chat: string, end: TurnWords) => hold(chat, end),
    /** Waits until the press has ended, or was dropped. */
    press(chat: string, press: Press): Promise<void> {
      const done = Promise.withResolvers<void>()
      hold(chat, { press, entry: show(chat, press.told, [], press.words), done })
      return done.promise
    },

    /**
     * Takes out what comes next: the presses, since a turn would read them as done, then all words
     * at once, then the ends of jobs.
     */
    next(chat: string): Held | undefined {
      const queue = queues.get(chat) ?? []
      const words = queue.filter((held) => !isPress(held) && held.job === undefined)
      const press = queue.find(isPress)
      const batch: Held[] = press ? [press] : words.length > 0 ? words : queue.slice(0, 1)
      const rest = queue.filter((held) => !batch.includes(held))
      if (rest.length > 0) queues.set(chat, rest)
      else queues.delete(chat)
      // A turn reads the words that wait before it, so it begins with the last of them.
      return batch.at(-1)
    },

    /** The words stay, for the next turn to read. With `ends`, those of jobs wait on. */
    drop(chat: string, { but }: { but?: 'ends' } = {}) {
      const queue = queues.get(chat) ?? []
      const presses = queue.filter(isPress)
      const ends = queue.filter((held) => !isPress(held) && held.job !== undefined)
      if (but === 'ends' && ends.length > 0) queues.set(chat, ends)
      else queues.delete(chat)
      for (const { entry, done } of presses) {
        done.resolve()
        sessions.entries.del(entry)
      }
    },
  }
}

export function isPress(held: Held): held is HeldPress {
  return 'press' in held
}
