import { useSyncExternalStore } from 'react'
import { changing } from '../../api/changing.ts'

/** The person’s own words for an answer, by ask: the card may close before they are sent. */
const drafts = changing<Readonly<Record<string, string>>>({})

/** Undefined while nobody changes the words. */
export function useDraft(id: string): [string | undefined, (words: string | undefined) => void] {
  const words = useSyncExternalStore(drafts.onChange, () => drafts.now()[id])
  return [
    words,
    (next) => {
      const { [id]: _, ...others } = drafts.now()
      drafts.set(next === undefined ? others : { ...others, [id]: next })
    },
  ]
}
