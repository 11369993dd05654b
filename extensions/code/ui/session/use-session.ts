import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { type EngineEvent, problemOf } from '#packages/contracts'
import { type Reading, request, useReach } from '#packages/ui'
import type { SessionRead } from '../../engine/types.ts'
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
  const queryKey = ['view', path, project]
  const latest = () => client.getQueryData<SessionRead | null>(queryKey)
  const readAfter = (after: number) =>
    read<SessionRead | null>(
      `${path}/steps?${new URLSearchParams({ after: `${after}`, project: project ?? '' })}`,
    )

  const { data, error, refetch } = useQuery<SessionRead | null>({
    queryKey,
    queryFn: id === undefined ? skipToken : () => readSessionOn(latest(), readAfter),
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

/** A session’s path on the door. */
export function sessionPath(id: string): string {
  return `/code/sessions/${encodeURIComponent(id)}`
}

function changesSession(event: EngineEvent, id: string | undefined): boolean {
  if (event.kind === 'ask') return event.app === 'code'
  // An event without an id may tell of its project, which was taken out or put back.
  return event.kind === 'app' && event.app === 'code' && (event.id ?? id) === id
}
