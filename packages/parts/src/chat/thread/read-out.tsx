import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import type { ThreadItem } from '../items.ts'

const SAID_MS = 1000

/**
 * Has a screen reader say each answer once, when it is whole, or why there is none. It stands outside the thread, and only
 * for a moment, so that nobody finds the same words twice.
 */
export function ReadOut({ items }: { items: readonly ThreadItem[] }) {
  const last = items.findLast(isAnswer)
  const anchor = last?.anchor
  const words = last?.kind === 'failed' ? last.line : last?.markdown.replace(/[*_`#>|]+/g, '')
  const [heard, setHeard] = useState(anchor)
  const isNew = anchor !== undefined && anchor !== heard
  useEffect(() => {
    if (!isNew) return
    const timer = setTimeout(() => setHeard(anchor), SAID_MS)
    return () => clearTimeout(timer)
  }, [isNew, anchor])

  return createPortal(
    <p className="c-unseen" role="status">
      {isNew && words}
    </p>,
    document.body,
  )
}

function isAnswer(item: ThreadItem): item is Extract<ThreadItem, { kind: 'failed' | 'reply' }> {
  return item.kind === 'failed' || (item.kind === 'reply' && item.anchor !== undefined)
}
