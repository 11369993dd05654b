import { useEffect } from 'react'
import { request } from '#packages/ui'
import type { ChatView } from '../../engine/view/types.ts'
import { isAtWork } from '../changes.ts'
import { pathOf } from '../use-chat.ts'

/** Marks the failures of an open chat as seen, once somebody looks at them. */
export function useSeen(chat: ChatView) {
  const { id } = chat
  const rests = !isAtWork(chat)
  useEffect(() => {
    if (!rests) return
    function look() {
      if (document.hidden) return
      document.removeEventListener('visibilitychange', look)
      request('POST', `${pathOf(id)}/seen`).catch(() => {})
    }
    document.addEventListener('visibilitychange', look)
    look()
    return () => document.removeEventListener('visibilitychange', look)
  }, [id, rests])
}
