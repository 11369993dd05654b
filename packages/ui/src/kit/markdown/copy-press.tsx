import { type RefObject, useEffect, useState } from 'react'
import { MARKS } from '../../shell/mark.ts'
import { MarkBtn } from '../mark-btn.tsx'

const SAID_MS = 1500

/** Copies a text. Where the page may not, it picks the words, so that the keys do it. */
export function CopyPress({ text, from }: { text: string; from: RefObject<HTMLElement | null> }) {
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), SAID_MS)
    return () => clearTimeout(timer)
  }, [copied])

  async function copy() {
    try {
      await navigator.clipboard.writeText(text)
      setCopied(true)
    } catch {
      if (from.current) getSelection()?.selectAllChildren(from.current)
    }
  }
  return (
    <MarkBtn
      mark={copied ? MARKS.CHECK : MARKS.COPY}
      label={copied ? 'Copied' : 'Copy'}
      onClick={() => void copy()}
    />
  )
}
