import { Logo, MARKS, Mark } from '#packages/ui'
import type { PictureStep } from '../types.ts'

/** For steps that bear no logo. */
const SLOT_MARKS: Record<string, string> = {
  when: MARKS.PLAY,
  notify: MARKS.BELL,
  keep: MARKS.ARCHIVE,
  remember: MARKS.PIN,
  run: MARKS.FILE,
}

/** One step of a program’s picture. */
export function StepBox(props: {
  step: PictureStep
  /** Tab comes to this one. */
  stop: boolean
  /** The pointer or the keyboard is on it. */
  onPoint(): void
}) {
  const { step, stop, onPoint } = props
  const { word, says, mark, slot, diamond } = step
  const slotMark = SLOT_MARKS[slot]
  return (
    <button
      type="button"
      className={diamond && 'diamond'}
      tabIndex={stop ? 0 : -1}
      aria-label={`${word}: ${says}`}
      onPointerEnter={onPoint}
      onFocus={onPoint}
    >
      {mark ? <Logo id={mark} size={14} /> : slotMark && <Mark mark={slotMark} size={14} />}
      <span>{word}</span>
    </button>
  )
}
