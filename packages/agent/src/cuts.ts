import { assemble, isHeard, withLastPictures } from './assemble.ts'
import { charactersOf } from './transcript.ts'
import type { ChatEntry, ChatView, FitOptions, LoopMessage, Settled, ToolSchema } from './types.ts'

/** What a picture counts for in tokens, whatever its size. */
export const PICTURE_TOKENS = 1600

/** A place where a chat can be folded. */
export interface Cut {
  /** How many entries from the start it folds. */
  at: number
  /** The rough size in tokens of what is sent then. */
  rough: number
}

/** In tokens, roughly. `settled` is the part of the messages that was weighed before. */
export function sizeOf(
  messages: readonly LoopMessage[],
  tools: readonly ToolSchema[] = [],
  settled?: Settled,
) {
  const { messages: weighed = [], weight = 0 } = settled ?? {}
  const [first] = weighed
  const own = first ? messages.toSpliced(messages.indexOf(first), weighed.length) : messages
  return Math.ceil(weight + weightOf(own)) + Math.ceil(JSON.stringify(tools).length / 4)
}

export function weightOf(messages: readonly LoopMessage[]) {
  let pictures = 0
  for (const message of messages) {
    if ('images' in message) pictures += message.images?.length ?? 0
  }
  return charactersOf(messages) / 4 + pictures * PICTURE_TOKENS
}

/**
 * The cuts that part no call from its result, the one that folds least first: between turns,
 * and inside the latest turn before one of the model’s answers, where the person’s message then
 * stays beside the summary.
 *
 * What is left after each cut is summed from the end, so that every entry is weighed once.
 */
export function cutsOf(
  { system, tools, look }: Pick<FitOptions, 'system' | 'tools' | 'look'>,
  live: ChatView,
): Cut[] {
  const entries = withLastPictures(live.entries)
  const lastHeard = entries.findLastIndex(isHeard)
  const summary = {
    ...(live.summary ?? { kind: 'summary' as const, id: '', chat: '', exchange: 0, at: 0 }),
    text: live.summary?.text || ' ',
  }
  const head = (pinned: ChatView['pinned']) => {
    const view = { summary, entries: [], unlocked: live.unlocked, ...(pinned ? { pinned } : {}) }
    return weightOf(assemble(system, view, look))
  }
  const spoken = live.entries[lastHeard]
  const between = head(undefined)
  const inside = head(spoken && isHeard(spoken) ? spoken : live.pinned)

  const offered = sizeOf([], tools)
  const cuts: Cut[] = []
  let rest = 0
  let end = entries.length
  for (const at of cutPlaces(entries, lastHeard).reverse()) {
    rest += weightOf(assemble('', { entries: entries.slice(at, end), unlocked: [] }))
    end = at
    cuts.push({ at, rough: offered + Math.ceil((at <= lastHeard ? between : inside) + rest) })
  }
  return cuts.reverse()
}

function cutPlaces(entries: readonly ChatEntry[], lastHeard: number) {
  const results = new Map<string, number>()
  /** Where the result of each call stands. A call that never got one holds nothing together. */
  const ends = new Map<number, number>()
  for (const [at, entry] of [...entries.entries()].reverse()) {
    if (entry.kind === 'result') results.set(entry.call.id, at)
    if (entry.kind !== 'call') continue
    ends.set(at, results.get(entry.call.id) ?? at)
    results.delete(entry.call.id)
  }
  const places: number[] = []
  let open = 0
  for (const [at, entry] of entries.entries()) {
    const starts = at <= lastHeard ? isHeard(entry) : entry.kind === 'assistant'
    if (at > open && starts) places.push(at)
    open = Math.max(open, ends.get(at) ?? 0)
  }
  return places
}
