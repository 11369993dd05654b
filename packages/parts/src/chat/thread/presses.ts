import { createContext, useContext, useLayoutEffect, useMemo, useRef } from 'react'
import { type Changing, changing } from '#packages/ui'
import type { DesignPlay, MadeItem, NextStep, ReplyItem } from '../items.ts'

/** What the thread’s own buttons do. One that is missing isn’t shown; a failure stands beside it. */
export interface ThreadPresses {
  /** Takes a change back, by its item’s id. */
  undo?(change: string): Promise<unknown>
  /** Presses a button of a work card. */
  act?(work: string, key: string): Promise<unknown>
  stop?(work: string): Promise<unknown>
  /** Sends a suggestion, asks again, or throws the files away. Other steps lead to their place. */
  next?(step: NextStep): Promise<unknown>
  /** Asks the same words again. */
  again?(words: string): Promise<unknown>
  /** Opens a sent file on the computer. */
  open?(path: string): Promise<unknown>
  /** Takes a space out of the thread. */
  leave?(space: string): Promise<unknown>
  /** Reads a design to play it in its card; null when it can’t be played. */
  play?(design: string): Promise<DesignPlay | null>
}

/** What every item of a thread may need. */
interface Around {
  /** By its id. */
  made: ReadonlyMap<string, MadeItem>
  presses: ThreadPresses
  writing: Writing
}

/** The reply that is being written, as far as it is by now; undefined where the items tell it. */
export type Writing = Changing<ReplyItem | undefined>

export const NOTHING_WRITTEN: Writing = changing(undefined)

export const ThreadContext = createContext<Around>({
  made: new Map(),
  presses: {},
  writing: NOTHING_WRITTEN,
})

export function useAround(): Around {
  return useContext(ThreadContext)
}

/** The same presses from draw to draw, or each would draw the whole thread again. */
export function useSteadyPresses(presses: ThreadPresses): ThreadPresses {
  const latest = useRef(presses)
  useLayoutEffect(() => {
    latest.current = presses
  })
  const names = Object.entries(presses)
    .flatMap(([name, press]) => (press ? name : []))
    .join(' ')
  return useMemo(() => {
    const steady = names.split(' ').map((name) => {
      const press = (...given: unknown[]) => Reflect.get(latest.current, name)(...given)
      return [name, press]
    })
    return names ? Object.fromEntries(steady) : {}
  }, [names])
}
