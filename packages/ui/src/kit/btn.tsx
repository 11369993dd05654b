import type { ReactNode } from 'react'
import { whenOn } from './when-on.ts'

/** A press: `go` is the one main press of a screen, `go sm` a small one. */
export function Btn(props: {
  kind?: 'go' | 'quiet' | 'go sm' | 'sm' | 'quiet sm'
  /** False when it can’t be pressed now. */
  on?: boolean
  /** What it is called where its words alone don’t tell it from others beside it. */
  name?: string
  onClick(): void
  children: ReactNode
}) {
  const { kind = '', on = true, name, onClick, children } = props
  return (
    <button
      type="button"
      className={`k-btn ${kind}`}
      aria-label={name}
      {...whenOn(on, { onClick })}
    >
      {children}
    </button>
  )
}
