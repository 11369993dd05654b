import { useCallback, useEffect, useState } from 'react'
import { MARKS } from '../shell/mark.ts'
import { Btn } from './btn.tsx'
import { MarkBtn } from './mark-btn.tsx'
import { usePress } from './use-press.ts'

export interface Said {
  /** "Deleted “Trip to Lisbon”." */
  line: string
  /** Takes it back. */
  undo?(): Promise<unknown>
  /** How long it stays; a minute with an Undo, else five seconds. */
  forMs?: number
}

type Shown = Said & { id: number }

const SAID = 'k-said'

/** Further ones would lie over what one works with. */
const MOST = 3

/** Tells what was just done, at the window’s foot, wherever the person goes next. */
export function say(said: Said) {
  dispatchEvent(new CustomEvent(SAID, { detail: said }))
}

/** Where `say` is shown: once in a page. */
export function Toasts() {
  const [shown, setShown] = useState<Shown[]>([])
  useEffect(() => {
    const hear = (event: Event) => {
      const { detail } = event as CustomEvent<Said>
      setShown((before) =>
        [...before, { ...detail, id: (before.at(-1)?.id ?? 0) + 1 }].slice(-MOST),
      )
    }
    addEventListener(SAID, hear)
    return () => removeEventListener(SAID, hear)
  }, [])
  const close = useCallback(
    (id: number) => setShown((before) => before.filter((said) => said.id !== id)),
    [],
  )
  return (
    <div className="k-toasts" role="status">
      {shown.map((said) => (
        <Toast key={said.id} said={said} onClose={close} />
      ))}
    </div>
  )
}

function Toast({ said, onClose }: { said: Shown; onClose(id: number): void }) {
  const { press, busy, problem } = usePress()
  const { id, line, undo, forMs = undo ? 60_000 : 5000 } = said
  // Why an Undo failed is read in peace.
  const stays = busy || problem !== undefined
  useEffect(() => {
    if (stays) return
    const timer = setTimeout(() => onClose(id), forMs)
    return () => clearTimeout(timer)
  }, [id, forMs, onClose, stays])

  async function takeBack() {
    await undo?.()
    onClose(id)
  }

  return (
    <div className="k-toast">
      <span className={problem && 'k-wrong'}>{problem?.line ?? line}</span>
      <MarkBtn mark={MARKS.CLOSE} label="Close" onClick={() => onClose(id)} />
      {undo && (
        <Btn kind="sm" on={!busy} onClick={() => press(takeBack)}>
          Undo
        </Btn>
      )}
    </div>
  )
}
