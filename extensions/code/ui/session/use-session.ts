import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { type EngineEvent, problemOf } from '#packages/contracts'
import { go, type Reading, request, useReach } from '#packages/ui'
import type { SessionRead, SessionView } from '../../engine/types.ts'
import { sessionPlace } from '../places.ts'
import { joinRead, readSessionOn } from './read-on.ts'

export interface SessionReading extends Reading<SessionRead | null> {
  /** Does something with it, and shows the session as it then is. */
  post(act: string, body?: object): Promise<void>
}

/** A session as it stands; null when it isn’t there any more. Without an id it reads nothing. */
export function useSession(project: string | undefined, id: string | undefined): SessionReading {
  const { read } = useReach()
  const client = useQueryClient()
  const path = sessionPath(id ?? '')
  const queryKey = keyOf(project, id)
  const latest = () => client.getQueryData<SessionRead | null>(queryKey)
  const readFrom = (from: { after: number } | { last: number }) => {
    const query = Object.entries({ ...from, project: project ?? '' }).map(([k, v]) => [k, `${v}`])
    return read<SessionRead | null>(`${path}/steps?${new URLSearchParams(query)}`)
  }
  // A session that its helper kept is read through anew each time: once is enough.
  const showEnd = id?.includes(':')
    ? undefined
    : (end: SessionRead) => void client.setQueryData(queryKey, end)

  const { data, error, refetch } = useQuery<SessionRead | null>({
    queryKey,
    queryFn: id === undefined ? skipToken : () => readSessionOn(latest(), readFrom, showEnd),
    meta: { hears: (event) => changesSession(event, id) },
  })

  function show(next: SessionRead | null) {
    const whole = next && joinRead(latest(), next)
    if (whole !== undefined) client.setQueryData(queryKey, whole)
    // What is being read may be older than the press.
    if (whole === undefined || client.isFetching({ queryKey, exact: true })) void refetch()
  }
  return {
    view: data,
    problem: error ? problemOf(error) : undefined,
    again: () => void refetch(),
    show,
    async post(act, body) {
      const after = latest()?.settled ?? 0
      show(await request<SessionRead | null>('POST', `${path}/${act}?after=${after}`, body))
    },
  }
}

/** Opens a session that has just begun with what its start answered, so that nothing is waited for. */
export function useOpenBegun(): (project: string, begun: SessionView) => void {
  const client = useQueryClient()
  return (project, begun) => {
    const { id, items } = begun
    const first: SessionRead = { ...begun, start: 0, settled: 0, count: items.length }
    const queryKey = keyOf(project, id)
    client.setQueryData(queryKey, first)
    // It may have gone on before it is on screen, where events reach it.
    void client.invalidateQueries({ queryKey, refetchType: 'none' })
    go(sessionPlace(project, id))
  }
}

function keyOf(project: string | undefined, id: string | undefined) {
  return ['view', sessionPath(id ?? ''), project]
}

/** A session’s path on the door. */
export function sessionPath(id: string): string {
  return `/code/sessions/${encodeURIComponent(id)}`
}

function changesSession(event: EngineEvent, id: string | undefined): boolean {
  if (event.kind === 'ask') return event.app === 'code'
  // An event without an id may tell of its project, which was taken out or put back.
  return event.kind === 'app' && event.app === 'code' && (event.id ?? id) === id
}
