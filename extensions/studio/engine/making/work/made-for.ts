import { type Caller, upperFirst } from '#packages/contracts'
import { studio } from '../../state/studio.ts'
import type { MakingAsk } from '../types/ask.ts'

/** Whom work is for: what a chat or another app has made goes to the Library. */
export function madeFor({ origin, chat, app }: Caller): Pick<MakingAsk, 'from' | 'toLibrary'> {
  // An app that works for a chat has it made for itself.
  const id = chat === undefined || origin === 'app' ? app : 'chat'
  if (id === undefined || id === 'studio') return {}
  const name = studio().e.known.extensions.find((one) => one.id === id)?.name
  return { from: name ?? upperFirst(id), toLibrary: true }
}
