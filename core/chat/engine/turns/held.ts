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
export function heldBack({ add }: Pick<ChatEntries, 'add'>) {
  const queues = new Map<string, Held[]>()

  function hold(chat: string, held: Held) {
    queues.set(chat, [...(queues.get(chat) ?? []), held])
  }

  function show(chat: string, text: string, files?: string[], shown?: string) {
    return add({ kind: 'user', chat, steer: {}, ...saidWith(text, files, shown).fields }).id
  }

  return {
    words(chat: string, text: string, files?: string[]) {
      hold(chat, { text, files, entry: show(chat, text, files) })
    },
    end: (chat: string, end: TurnWords) => hold(chat, end),
    /** Waits until the press has ended, or was dropped. */
    press(chat: string, press: Press): Promise<void> {
      const done = Promise.withResolvers<void>()
      hold(chat, { press, entry: show(chat, press.told, [], press.words), done })
      return done.promise
    },

    /** Takes out what comes next; what the person asked for comes before what they are told. */
    next(chat: string): Held | undefined {
      const queue = queues.get(chat) ?? []
      const next = queue.find((held) => !isEnd(held)) ?? queue[0]
      // A turn reads all words that wait before it, so it begins with the last of them.
      const isWords = next !== undefined && !isEnd(next) && !isPress(next)
      const taken = isWords ? queue.filter((held) => !isEnd(held) && !isPress(held)) : [next]
      const rest = queue.filter((held) => !taken.includes(held))
      if (rest.length > 0) queues.set(chat, rest)
      else queues.delete(chat)
      return taken.at(-1)
    },

    drop(chat: string) {
      for (const held of queues.get(chat) ?? []) if (isPress(held)) held.done.resolve()
      queues.delete(chat)
    },
  }
}

export function isPress(held: Held): held is HeldPress {
  return 'press' in held
}

/** The end of a job. */
function isEnd(held: Held) {
  return !isPress(held) && held.job !== undefined
}
