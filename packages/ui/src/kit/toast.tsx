import { useEffect, useState } from 'react'
import { type Problem, problemOf } from '#packages/contracts'
import { MARKS } from '../shell/mark.ts'
import { Btn } from './btn.tsx'
import { MarkBtn } from './mark-btn.tsx'

export interface Said {
  /** "Deleted “Trip to Lisbon”." */
  line: string
  /** Takes it back. */
  undo?(): Promise<unknown>
  /** How long it stays; a minute with an Undo, else five seconds. */
  forMs?: number
}

const SAID = 'k-said'

/** Tells what was just done, at the window’s foot, wherever the person goes next. */
export function say(said: Said) {
  dispatchEvent(new CustomEvent(SAID, { detail: said }))
}

/** Where `say` is shown: once in a page. */
export function Toasts() {
  const [said, setSaid] = useState<Said>()
  useEffect(() => {
    const hear = (event: Event) => setSaid((event as CustomEvent<Said>).detail)
    addEventListener(SAID, hear)
    return () => removeEventListener(SAID, hear)
  }, [])
  return (
    <div className="k-toasts" role="status">
      {said && <Toast key={said.line} said={said} close={() => setSaid(undefined)} />}
    </div>
  )
}

function Toast({ said, close }: { said: Said; close(): void }) {
  const [busy, setBusy] = useState(false)
  const [problem, setProblem] = useState<Problem>()
  const { line, undo, forMs = undo ? 60_000 : 5000 } = said
  useEffect(() => {
    const timer = setTimeout(close, forMs)
    return () => clearTimeout(timer)
  }, [close, forMs])

  async function takeBack() {
    setBusy(true)
    try {
      await undo?.()
      close()
    } catch (error) {
      setProblem(problemOf(error))
    }
  }

  return (
    <div className="k-toast">
      <span>{problem?.line ?? line}</span>
      {undo && !problem && (
        <Btn kind="sm" on={!busy} onClick={() => void takeBack()}>
          Undo
        </Btn>
      )}
      <MarkBtn mark={MARKS.CLOSE} label="Close" onClick={close} />
    </div>
  )
}
