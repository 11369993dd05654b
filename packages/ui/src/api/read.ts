import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent } from 'react'
import { type EngineEvent, type Problem, problemOf } from '#packages/contracts'
import { useReach } from './reach.ts'

export interface Reading<View> {
  /** The last that was read: it stays while it is read anew. Undefined until the first answer. */
  view: View | undefined
  /** Why it couldn’t be read the last time. */
  problem?: Problem
  again(): void
  /** Shows what a press answered, without waiting for the event. */
  show(view: View): void
}

/**
 * Reads a view of the engine’s, and again after each event that `hears` takes. What didn’t change
 * in it keeps its identity. Without a path it reads nothing.
 */
export function useRead<View>(
  path: string | undefined,
  hears?: (event: EngineEvent) => boolean,
): Reading<View> {
  const reach = useReach()
  const views = useQueryClient()
  const key = ['view', path]
  const { data, error, refetch } = useQuery<View>({
    queryKey: key,
    queryFn: () => reach.read<View>(path ?? ''),
    enabled: path !== undefined,
  })

  const heard = useEffectEvent((events: EngineEvent[]) => {
    if (hears && path !== undefined && events.some(hears)) void refetch()
  })
  useEffect(() => reach.hear((events) => heard(events)), [reach])

  return {
    view: data,
    problem: error ? problemOf(error) : undefined,
    again: () => void refetch(),
    show: (view) => views.setQueryData(key, view),
  }
}
