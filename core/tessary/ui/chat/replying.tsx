import { useEffect, useEffectEvent, useRef } from 'react'
import { MARKS, MarkBtn } from '#packages/ui'
import type { MessageShown } from '../views.ts'

/** What the next words answer, above the composer. Esc takes it away. */
export function Replying(props: { message: MessageShown; name: string; onClose(): void }) {
  const { message, name, onClose } = props
  const { words, notice, files } = message
  const line = useRef<HTMLDivElement>(null)
  const close = useEffectEvent(onClose)
  useEffect(() => {
    line.current?.parentElement?.querySelector('textarea')?.focus()
    const hear = ({ key, defaultPrevented }: KeyboardEvent) => {
      if (key === 'Escape' && !defaultPrevented) close()
    }
    document.addEventListener('keydown', hear)
    return () => document.removeEventListener('keydown', hear)
  }, [])
  return (
    <div ref={line} className="tessary-replying">
      <span>
        <b>{name}</b> {words || notice?.title || files?.[0]?.name}
      </span>
      <MarkBtn mark={MARKS.CLOSE} label="Don’t reply to it" onClick={onClose} />
    </div>
  )
}
