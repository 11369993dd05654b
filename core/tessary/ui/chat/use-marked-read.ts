import { useEffect, useEffectEvent } from 'react'
import type { ChatShown } from '../views.ts'

/** Marks what came as read, once the person has the chat before them. */
export function useMarkedRead({ msgs, unread }: ChatShown, mark: () => Promise<void>) {
  // By id: the next may come before the last is seen to be read, and the count stays the same.
  const newest = unread > 0 ? msgs.at(-1)?.id : undefined
  // What couldn’t be marked is, with the next message or the next look.
  const markNow = useEffectEvent(() => mark().catch(() => {}))
  useEffect(() => {
    if (newest === undefined) return
    const look = () => void (document.hidden || markNow())
    look()
    document.addEventListener('visibilitychange', look)
    return () => document.removeEventListener('visibilitychange', look)
  }, [newest])
}
