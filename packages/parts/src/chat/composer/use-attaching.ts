import { type RefObject, useEffect, useEffectEvent, useState } from 'react'
import { type Problem, problemOf } from '#packages/contracts'
import type { bridge } from '#packages/ui'
import { attachFile, filePicked } from './attach-file.ts'
import type { DraftFile, DraftPlace } from './draft.ts'
import { filesIn } from './files-in.ts'

export type Attaching = ReturnType<typeof useAttaching>

/** Attaches files to what is half said. */
export function useAttaching(draft: DraftPlace) {
  const [waiting, setWaiting] = useState(0)

  async function attachEach<From>(all: readonly From[], attach: (one: From) => Promise<DraftFile>) {
    setWaiting((before) => before + all.length)
    const problems: Problem[] = []
    for (const one of all) {
      try {
        draft.addFile(await attach(one))
      } catch (error) {
        problems.push(problemOf(error))
      }
      setWaiting((before) => before - 1)
    }
    // Nobody should send without a file because another’s failure hid its own.
    const [first] = problems
    const line = problems.map((problem) => problem.line).join(' ')
    draft.change({ problem: first && { ...first, line } })
  }

  async function pickBy(pickFiles: NonNullable<typeof bridge.pickFiles>) {
    const paths = await pickFiles({ title: 'Attach files', button: 'Attach', files: true })
    await attachEach(paths, filePicked)
  }

  return {
    /** Some are still being read. */
    attaching: waiting > 0,
    attach: (files: Iterable<File>) => void attachEach([...files], attachFile),
    /** By the desktop app’s picker, which names them where they lie. */
    pick: (pickFiles: NonNullable<typeof bridge.pickFiles>) => void pickBy(pickFiles),
  }
}

/**
 * Takes what is dropped anywhere on the column that the composer stands in: beside it the browser
 * would open the file in the window’s place. Answers whether files are over it now.
 */
export function useDropped(
  box: RefObject<HTMLElement | null>,
  on: boolean,
  take: (files: File[]) => void,
): boolean {
  const [over, setOver] = useState(false)
  const takeFiles = useEffectEvent(take)

  useEffect(() => {
    if (!on) return
    const column = box.current?.closest('main, aside')

    /** Somebody nearer may want them for something else. */
    function comesHere({ target, dataTransfer, defaultPrevented }: DragEvent) {
      const isOver = target instanceof Node && column?.contains(target)
      return isOver && !defaultPrevented && dataTransfer?.types.includes('Files')
    }
    function drag(event: DragEvent) {
      const comes = Boolean(comesHere(event))
      setOver(comes)
      if (comes) event.preventDefault()
    }
    function drop(event: DragEvent) {
      setOver(false)
      if (!comesHere(event)) return
      event.preventDefault()
      if (event.dataTransfer) takeFiles(filesIn(event.dataTransfer))
    }
    function leave(event: DragEvent) {
      if (!event.relatedTarget) setOver(false)
    }

    document.addEventListener('dragover', drag)
    document.addEventListener('drop', drop)
    document.addEventListener('dragleave', leave)
    return () => {
      document.removeEventListener('dragover', drag)
      document.removeEventListener('drop', drop)
      document.removeEventListener('dragleave', leave)
    }
  }, [on, box])
  return over
}
