import {
  type GivenView,
  givenOf,
  type KeptRound,
  keepRound,
  type RoundEvent,
  resolve,
  roundOf,
  type SentEvent,
  type SentRound,
} from '#packages/agent'
import { openArgs } from '#packages/engine'
import type { Registry } from '#packages/functions'
import type { ToolCall } from '#packages/sessions'
import type { Chats } from '../chats/chats.ts'
import type { LiveTurn } from './tracer.ts'

/** What a chat’s model was sent in one round; its id is "<chat>:<n>:<round>". */
export interface SentRow extends KeptRound {
  chat: string
  n: number
}

const KEPT_CHATS = 50

/** The turn’s rounds and all that they build on, oldest first. */
const NEEDED = `with recursive needed(id) as (
  select id from @t where chat = ? and n = ?
  union
  select json_extract(kept.json, '$.base') from @t as kept join needed on kept.id = needed.id
) select json from @t where id in needed order by rowid`

/**
 * What each chat’s model was sent, round by round. A round is kept as what it adds to the chat’s
 * round before. That one is remembered for the chats that ran last; without it a round is kept
 * whole.
 */
export function sentRounds({ sent }: Pick<Chats, 'sent'>, registry: Pick<Registry, 'get'>) {
  const latest = new Map<string, { id: string; round: SentRound }>()
  const open = (call: ToolCall): ToolCall => ({
    ...call,
    args: openArgs(registry, call.name, call.args),
  })

  return {
    keep(turn: LiveTurn, event: SentEvent) {
      const { chat, n } = turn
      const round = roundOf(event)
      const id = `${chat}:${n}:${event.round}`
      const row = keepRound(id, round, latest.get(chat))
      const messages = row.messages.map((message) =>
        message.role === 'assistant' && message.calls
          ? { ...message, calls: message.calls.map(open) }
          : message,
      )
      sent.put({ ...row, messages, chat, n })
      latest.delete(chat)
      latest.set(chat, { id, round })
      const [oldest] = latest.keys()
      if (latest.size > KEPT_CHATS && oldest !== undefined) latest.delete(oldest)
      turn.sent = id
    },

    answered(turn: LiveTurn, { text, calls, tokens, cost }: RoundEvent) {
      if (!turn.sent) return
      sent.run(
        `update @t set json = json_set(json,
           '$.answer', json(?), '$.tokens', json(?), '$.cost', json(?)) where id = ?`,
        JSON.stringify({ text, calls: calls.map(open) }),
        JSON.stringify(tokens),
        JSON.stringify(cost),
        turn.sent,
      )
    },

    /** What a turn’s model was given; `company` is its provider’s name. */
    given(chat: string, n: number, company?: string): GivenView | undefined {
      const rows = sent
        .sql<{ json: string }>(NEEDED, chat, n)
        .map(({ json }): SentRow => JSON.parse(json))
      const own = new Set(rows.filter((row) => row.n === n).map(({ id }) => id))
      const rounds = resolve(rows, ({ id }) => own.has(id)).filter(({ whole }) => whole)
      return givenOf(rounds, { company })
    },
  }
}
