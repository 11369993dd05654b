import { type Caller, upperFirst } from '#packages/contracts'
import { studio } from '../../state/studio.ts'
import type { MakingAsk } from '../types/ask.ts'

/** Whom work is for: what a chat or another app has made goes to the Library. */
export function madeFor({ chat, app }: Caller): Pick<MakingAsk, 'from' | 'toLibrary'> {
  const id = chat === undefined ? app : 'chat'
  if (id === undefined || id === 'studio') return {}
  const name = studio().e.known.extensions.find((one) => one.id === id)?.name
  return { from: name ?? upperFirst(id), toLibrary: true }
}
