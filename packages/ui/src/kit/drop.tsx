import { isValidElement, type ReactNode, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { Mark } from './mark.tsx'
import { whenOn } from './when-on.ts'

/**
 * A press that opens a small sheet beside it. Esc or a press elsewhere closes it, and the focus goes
 * back. What is in it is drawn only while it is open.
 */
export function Drop(props: {
  /** What its press is called. */
  label: string
  /** What its press shows, in place of the label. */
  face?: ReactNode
  /** The sheet holds a menu. */
  menu?: boolean
  /** False when it can’t be pressed now. */
  on?: boolean
  children(close: () => void): ReactNode
}) {
  const { label, face, menu, on = true, children } = props
  const id = useId()
  const sheet = useRef<HTMLDivElement>(null)
  const [open, setOpen] = useState(false)
  return (
    <>
      <button
        type="button"
        className={isValidElement(face) && face.type === Mark ? 'k-drop bare' : 'k-drop'}
        aria-label={face ? label : undefined}
        aria-haspopup={menu ? 'menu' : 'dialog'}
        aria-expanded={open}
        {...whenOn(on, { popoverTarget: id })}
      >
        {face ?? label}
      </button>
      <div
        ref={sheet}
        id={id}
        className="k-sheet"
        popover="auto"
        // The content must stand before it is shown, or it is placed by the size of nothing.
        onBeforeToggle={({ newState }) => newState === 'open' && flushSync(() => setOpen(true))}
        onToggle={({ newState, target, currentTarget }) => {
          // A tip in it comes and goes by itself.
          if (target !== currentTarget) return
          if (newState === 'open') firstStop(currentTarget)?.focus()
          else setOpen(false)
        }}
      >
        {open && children(() => sheet.current?.hidePopover())}
      </div>
    </>
  )
}

function firstStop(sheet: HTMLElement) {
  return (
    sheet.querySelector<HTMLElement>('input, textarea') ??
    sheet.querySelector<HTMLElement>('[aria-checked="true"]') ??
    sheet.querySelector<HTMLElement>('button')
  )
}
