import { Mark } from './mark.tsx'
import { Tip } from './tip.tsx'
import { whenOn } from './when-on.ts'

/** A press that shows a mark alone: its label is told to screen readers, and under the pointer. */
export function MarkBtn(props: {
  mark: string
  label: string
  /** False when it can’t be pressed now. */
  on?: boolean
  /** It holds something open, such as a column. */
  pressed?: boolean
  onClick(): void
}) {
  const { mark, label, on = true, pressed, onClick } = props
  return (
    <Tip text={label}>
      <button
        type="button"
        className="k-mark-btn"
        aria-label={label}
        aria-pressed={pressed}
        {...whenOn(on, { onClick })}
      >
        <Mark mark={mark} />
      </button>
    </Tip>
  )
}
