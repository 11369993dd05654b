import { useQuery } from '@tanstack/react-query'
import { problemOf } from '#packages/contracts'
import { call, type Reading, useRead } from '#packages/ui'
import type { LogsList } from '../../engine/types.ts'
import { changesRuns, useToday } from '../views.ts'
import type { Scope } from './scopes.ts'

type Runs = Pick<LogsList, 'runs' | 'now'>

/** The runs of a span or a day, the latest first. A day that is over has no route of its own. */
export function useRuns(scope: Scope): Reading<Runs> {
  const span = 'span' in scope ? scope.span : undefined
  const day = 'day' in scope ? scope.day : undefined
  const today = useToday()
  const list = useRead<Runs>(
    span && span !== 'today' ? `/logs/list/${span}/all/any` : undefined,
    changesRuns,
  )
  const { data, error, refetch } = useQuery({
    queryKey: ['runs of', day],
    queryFn: async () => (await call('logs.runs', { day })).data as Runs,
    enabled: day !== undefined,
    meta: { hears: changesRuns },
  })
  if (span) return span === 'today' ? (today as Reading<Runs>) : list
  const problem = error ? problemOf(error) : undefined
  return { view: data, problem, again: () => void refetch(), show() {} }
}
