import {
  type Card,
  isRecord,
  missing,
  problemOf,
  TessaryError,
  type UndoCall,
} from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { ChatLoop } from './loop.ts'

/** The name of the call on the note that an Undo leaves. */
export const UNDO = 'undo'

/** The calls that take a change back, which its card carries in `data.undo`. */
export function undoOf(card: Pick<Card, 'data'> | undefined): UndoCall[] {
  const calls: unknown = isRecord(card?.data) ? card.data.undo : undefined
  if (!Array.isArray(calls)) return []
  return calls.filter(
    (call): call is UndoCall =>
      isRecord(call) && typeof call.fn === 'string' && isRecord(call.input),
  )
}

type Undo = (chat: string, change: string) => Promise<string>

/** Takes changes of a chat back, each once, and answers what was done in words. */
export function undoing(e: Engine, { chats, record }: Pick<ChatLoop, 'chats' | 'record'>): Undo {
  /** A second press while the first still works waits for that one’s answer. */
  const going = new Map<string, Promise<string>>()

  async function undo(chat: string, change: string) {
    const entries = record.of(chat)
    const changed = entries.find(({ id, kind }) => id === change && kind === 'result')
    const card = changed?.kind === 'result' ? changed.card : undefined
    const steps = undoOf(card)
    if (!card || steps.length === 0) throw missing('That change isn’t in this chat.')
    const isUndone = entries.some(
      (entry) => entry.kind === 'note' && entry.call?.name === UNDO && entry.call.id === change,
    )
    if (isUndone) return 'It’s undone already.'

    const summaries: string[] = []
    const failures: unknown[] = []
    for (const { fn, input } of steps) {
      try {
        const done = await e.dispatch(fn, input, { origin: 'button', user: true, chat })
        if (done.state === 'failed') failures.push(errorOfCard(done))
        else if (done.summary) summaries.push(done.summary)
      } catch (error) {
        failures.push(error)
      }
    }
    if (summaries.length === 0 && failures.length > 0) throw failures[0]
    // The chat may have been removed meanwhile.
    if (!chats.get(chat)) return summaries.join('. ')
    record.add({
      kind: 'note',
      chat,
      text: `The person pressed Undo on “${card.summary}”: ${summaries.join('; ')}.`,
      call: { id: change, name: UNDO, args: {} },
    })
    chats.changed(chat)
    return summaries.join('. ')
  }

  return (chat, change) => {
    const answer = going.get(change) ?? undo(chat, change).finally(() => going.delete(change))
    going.set(change, answer)
    return answer
  }
}

function errorOfCard({ error, summary }: Card) {
  const { line, ...more } = error ?? problemOf(undefined)
  return new TessaryError(error ? line : summary, error ? more : {})
}
