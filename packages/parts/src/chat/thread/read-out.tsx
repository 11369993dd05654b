import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import type { ThreadItem } from '../items.ts'

const SAID_MS = 1000

/**
 * Has a screen reader say each reply once, when it is whole. It stands outside the thread, and only
 * for a moment, so that nobody finds the same words twice.
 */
export function ReadOut({ items }: { items: readonly ThreadItem[] }) {
  const last = items.findLast((item) => item.kind === 'reply' && item.anchor)
  const { anchor, markdown = '' } = last?.kind === 'reply' ? last : {}
  const [heard, setHeard] = useState(anchor)
  const isNew = anchor !== undefined && anchor !== heard
  useEffect(() => {
    if (!isNew) return
    const timer = setTimeout(() => setHeard(anchor), SAID_MS)
    return () => clearTimeout(timer)
  }, [isNew, anchor])

  return createPortal(
    <p className="c-unseen" role="status">
      {isNew && markdown.replace(/[*_`#>|]+/g, '')}
    </p>,
    document.body,
  )
}
