import { createContext, useContext } from 'react'
import type { PillList } from '#packages/models'
import { call, read } from './door.ts'
import { hear, type Listener } from './events.ts'
import { go } from './place.ts'
import type { OwnScreenProps } from './screen.ts'

/**
 * What the pieces around a screen may do. In the window that is the door; in an extension’s frame,
 * which has neither token nor network, it is what the window lets through.
 */
export interface Reach extends Pick<OwnScreenProps, 'read' | 'call'> {
  /** Leads to a place of the window’s: "#/chat/1". */
  go(place: string): void
  hear(listener: Listener): () => void
  /** What the model pill offers. */
  models(): Promise<PillList>
}

export const ReachContext = createContext<Reach>({
  read,
  call,
  go,
  hear,
  models: () => read('/models/chat'),
})

export function useReach(): Reach {
  return useContext(ReachContext)
}
