import { type Card, missing, problemOf, TessaryError } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { UNDO, undoOf } from '../shared.ts'
import type { ChatLoop } from '../types.ts'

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

    const said: string[] = []
    const failures: unknown[] = []
    for (const { fn, input } of steps) {
      try {
        const done = await e.dispatch(fn, input, { origin: 'button', user: true, chat })
        if (done.state === 'failed') failures.push(failureOf(done))
        else if (done.summary) said.push(done.summary)
      } catch (error) {
        failures.push(error)
      }
    }
    if (said.length === 0 && failures.length > 0) throw failures[0]
    // The chat may have been removed meanwhile.
    if (!chats.get(chat)) return said.join('. ')
    record.add({
      kind: 'note',
      chat,
      text: `The person pressed Undo on “${card.summary}”: ${said.join('; ')}.`,
      call: { id: change, name: UNDO, args: {} },
    })
    chats.changed(chat)
    return said.join('. ')
  }

  return (chat, change) => {
    const now = going.get(change) ?? undo(chat, change).finally(() => going.delete(change))
    going.set(change, now)
    return now
  }
}

function failureOf({ error, summary }: Card) {
  const { line, ...more } = error ?? problemOf(undefined)
  return new TessaryError(error ? line : summary, error ? more : {})
}
