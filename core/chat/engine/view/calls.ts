import type { ChatEntry, ChatEntryOf } from '#packages/agent'
import { isRecord } from '#packages/contracts'

/** The results of the calls that ran a function by its name. */
export function resultsOf(entries: readonly ChatEntry[]): ChatEntryOf<'result'>[] {
  return entries
    .filter((entry) => entry.kind === 'result')
    .filter(({ call }) => call.name === 'call')
}

/** The function that such a call ran, and its input. */
export function functionCalled({ call }: Pick<ChatEntryOf<'call'>, 'call'>): {
  name: string
  args: Record<string, unknown>
} {
  const { name, args } = call.args
  return { name: typeof name === 'string' ? name : '', args: isRecord(args) ? args : {} }
}

/** What the person wrote to start the exchange. */
export function openingWords(entries: readonly ChatEntry[]): string {
  const message = entries.find((entry) => entry.kind === 'user')
  return message?.shown ?? message?.text ?? ''
}
