import type { ChatEntryOf } from '#packages/agent'
import type { Building, Exchange } from './types.ts'

export type Answer = ChatEntryOf<'assistant'>

/** The latest words of the model in an exchange. */
export function lastAnswer({ entries }: Pick<Exchange, 'entries'>): Answer | undefined {
  return entries.filter((entry) => entry.kind === 'assistant').findLast(({ text }) => text)
}

/**
 * The answers that don’t close their exchange: the person wrote on after them, work was handed on,
 * or the model broke off. They stay where they stood.
 */
export function earlierAnswers(building: Building): Answer[] {
  const { entries, handed } = building
  const isClosedElse = handed || entries.some(({ kind }) => kind === 'failed')
  const reply = isClosedElse ? undefined : lastAnswer(building)
  return entries
    .filter((entry) => entry.kind === 'assistant')
    .filter((entry) => entry !== reply && entry.text?.trim() && !leadsToCall(building, entry))
}

/** Words with which the model goes on to its next call are no answer. */
export function leadsToCall({ entries, row }: Exchange, answer: Answer): boolean {
  const next = entries
    .slice(entries.indexOf(answer) + 1)
    .find(({ kind }) => kind === 'call' || kind === 'assistant')
  if (next) return next.kind === 'call'
  // A call is written down once it came back.
  const words = answer.text?.trim()
  return row?.trace?.some((event) => event.kind === 'said' && event.text === words) ?? false
}
