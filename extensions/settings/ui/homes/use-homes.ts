import { useCallback, useEffect, useState } from 'react'
import { type Problem, problemOf, TessaryError } from '#packages/contracts'
import { type Bridge, bridge, type HomeHere, type Reading } from '#packages/ui'

interface HomesHere {
  open: string
  homes: HomeHere[]
  /** Bytes by id. */
  sizes: Record<string, number> | null
}

/** The homes on this computer, which the desktop shell knows, not the engine. */
export function useHomes(): Reading<HomesHere> {
  const [view, setView] = useState<HomesHere>()
  const [problem, setProblem] = useState<Problem>()
  const again = useCallback(() => {
    readHomes().then(
      (homes) => {
        setView(homes)
        setProblem(undefined)
      },
      (error) => setProblem(problemOf(error)),
    )
  }, [])
  useEffect(again, [again])
  return { view, problem, again, show: setView }
}

async function readHomes(): Promise<HomesHere> {
  const [here, sizes] = await Promise.all([bridge.homes?.list(), bridge.homes?.sizes()])
  return { open: here?.open ?? '', homes: here?.homes ?? [], sizes: sizes ?? null }
}

/** Has the shell do something with a home; a refusal is thrown. */
export async function pressHomes(
  press: (homes: Bridge['homes']) => Promise<{ ok: true } | { ok: false; error: string }>,
) {
  if (!bridge.homes) return
  const answer = await press(bridge.homes)
  if (!answer.ok) throw new TessaryError(answer.error)
}

export function homeName({ name }: HomeHere): string {
  return name ?? 'Your first home'
}
