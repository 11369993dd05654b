import { type ReactNode, useEffect, useId, useRef } from 'react'

/** How long the pointer rests before the words come. */
const REST_MS = 400

/**
 * Words beside what it holds, while the pointer rests there or the keyboard is on it. They only
 * repeat a name that screen readers are told already.
 */
export function Tip(props: { text: string; side?: 'under' | 'right'; children: ReactNode }) {
  const { text, side = 'under', children } = props
  const words = useRef<HTMLSpanElement>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const anchorName = `--tip${useId().replace(/\W/g, '')}`

  const hide = () => {
    clearTimeout(timer.current)
    if (words.current?.matches(':popover-open')) words.current.hidePopover()
  }
  const show = () => {
    if (words.current?.isConnected) words.current.showPopover()
  }
  useEffect(() => () => clearTimeout(timer.current), [])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches what it holds
    <span
      className="k-tip-of"
      style={{ anchorName }}
      onPointerEnter={() => {
        clearTimeout(timer.current)
        timer.current = setTimeout(show, REST_MS)
      }}
      onPointerLeave={hide}
      onPointerDown={hide}
      onFocus={(event) => event.target.matches(':focus-visible') && show()}
      onBlur={hide}
    >
      {children}
      <span
        ref={words}
        className={`k-tip ${side}`}
        popover="manual"
        aria-hidden
        style={{ positionAnchor: anchorName }}
      >
        {text}
      </span>
    </span>
  )
}
