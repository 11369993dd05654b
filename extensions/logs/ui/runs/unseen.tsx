import { useQuery } from '@tanstack/react-query'
import { problemOf } from '#packages/contracts'
import { call, Empty, Failed, Fix, Head, Pulse } from '#packages/ui'
import type { FailedRun } from '../../engine/lists.ts'
import { changesRuns, placeOfRun } from '../views.ts'
import { RunRow } from './run-row.tsx'

/** The failures that the person hasn’t opened yet, each with why. */
export function Unseen({ go }: { go(route: string): void }) {
  const { data, error } = useQuery({
    queryKey: ['unseen failures'],
    queryFn: async () => (await call('logs.failed')).data as FailedRun[],
    gcTime: 0,
    meta: { hears: changesRuns },
  })
  return (
    <>
      <Head title="New failures" />
      {error && <Failed problem={problemOf(error)} />}
      {!data && !error && <Pulse>Looking for what failed</Pulse>}
      {data?.length === 0 && <Empty title="You have seen all that failed." />}
      <div className="logs-page">
        {data?.map(({ run, line, fix }) => (
          <section key={run.id} className="logs-unseen">
            <RunRow run={run} onPick={() => go(placeOfRun(run.id))} />
            <p className="k-wrong">{line}</p>
            <Fix>{fix}</Fix>
          </section>
        ))}
      </div>
    </>
  )
}
