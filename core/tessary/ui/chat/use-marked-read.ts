import { useEffect, useEffectEvent } from 'react'

/** Marks what came as read, once the person has the chat before them. */
export function useMarkedRead(unread: number, mark: () => Promise<void>) {
  // What couldn’t be marked is, with the next message or the next look.
  const markNow = useEffectEvent(() => mark().catch(() => {}))
  useEffect(() => {
    if (unread === 0) return
    const look = () => void (document.hidden || markNow())
    look()
    document.addEventListener('visibilitychange', look)
    return () => document.removeEventListener('visibilitychange', look)
  }, [unread])
}
