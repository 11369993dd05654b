import type { Engine } from '#packages/engine'
import { rememberCards } from './exchange.ts'
import type { BuiltExchange, Exchange, Opening } from './types.ts'

const KEPT_CHATS = 8

interface Kept {
  built: BuiltExchange
  entries: Exchange['entries']
  later: string
}

/**
 * The settled exchanges of the chats opened last. The window opens a chat again with every few
 * words that stream in; then only what can still change is built anew.
 */
export function builtExchanges(known: Engine['known']) {
  const chats = new Map<string, Map<number, Kept>>()
  let { extensions, connectors } = known

  function ofChat(chat: string) {
    // Apps are called by the names that they have now.
    if (known.extensions !== extensions || known.connectors !== connectors) chats.clear()
    extensions = known.extensions
    connectors = known.connectors

    const exchanges = chats.get(chat) ?? new Map<number, Kept>()
    chats.delete(chat)
    chats.set(chat, exchanges)
    const [oldest] = chats.keys()
    if (chats.size > KEPT_CHATS && oldest !== undefined) chats.delete(oldest)
    return exchanges
  }

  return (opening: Opening) => {
    const exchanges = ofChat(opening.chat.id)
    return {
      get(exchange: Exchange): BuiltExchange | undefined {
        const { n, entries, row, last } = exchange
        const earlier = exchanges.get(n)
        if (!earlier || last) return undefined
        const { built } = earlier
        const same =
          earlier.entries.length === entries.length &&
          earlier.entries.every((entry, at) => entry === entries[at]) &&
          earlier.later === laterIn(exchange, built, opening) &&
          built.under === (row?.woke === undefined ? undefined : opening.cards.get(row.woke))
        if (!same) return undefined
        rememberCards(opening, built)
        return built
      },
      keep(exchange: Exchange, built: BuiltExchange) {
        const { n, entries } = exchange
        const later = laterIn(exchange, built, opening)
        if (built.settled) exchanges.set(n, { built, entries, later })
      },
    }
  }
}

/** What happened to it in later exchanges: changes were undone, work of its woke the chat. */
function laterIn({ entries }: Exchange, { cards }: BuiltExchange, { undone, woke }: Opening) {
  const undoneHere = undone.size > 0 ? entries.filter(({ id }) => undone.has(id)).length : 0
  const wokeHere = [...cards.keys()].filter((run) => woke.has(run)).length
  return `${undoneHere} ${wokeHere}`
}
