import { type Reading, useRead } from '#packages/ui'
import type { ChatView } from '../engine/view/types.ts'
import { changesChat } from './changes.ts'

/** An open chat as it stands; null when it isn’t there any more. */
export function useChat(id: string | undefined): Reading<ChatView | null> {
  const reading: Reading<ChatView | null> = useRead(id && pathOf(id), (event) =>
    changesChat(id ?? '', reading.view)(event),
  )
  return reading
}

/** A chat’s path on the door. */
export function pathOf(id: string): string {
  return `/chats/${encodeURIComponent(id)}`
}
