import { useEffect } from 'react'
import { type Ask, STOPPED_SHORT, upperFirst } from '#packages/contracts'
import { Steps } from '#packages/parts/src/chat/index.ts'
import {
  AskCard,
  Btn,
  Empty,
  Failed,
  Head,
  Label,
  Loaded,
  Logo,
  request,
  useRead,
} from '#packages/ui'
import type { RunDetail } from '../../engine/types.ts'
import { ResultMark } from '../runs/run-row.tsx'
import { useNameOf } from '../views.ts'
import { Around } from './around.tsx'
import { Made } from './made.tsx'
import { RunFacts } from './run-facts.tsx'
import { RunPresses } from './run-presses.tsx'

/** All that one run did. A failure that is opened here counts as seen. */
export function OneRun({ id, go }: { id: string; go(route: string): void }) {
  const path = `/logs/run/${encodeURIComponent(id)}`
  const reading = useRead<RunDetail | null>(path, (event) => {
    if (event.kind === 'step') return event.run === id
    return event.kind === 'run' || event.kind === 'ask'
  })
  const isUnseen = reading.view?.seen === false
  useEffect(() => {
    // It is only a mark: the next opening makes up for a failure.
    if (isUnseen) request('POST', `${path}/seen`).catch(() => {})
  }, [isUnseen, path])

  return (
    <Loaded reading={reading} doing="Reading the run">
      {(detail) =>
        detail ? (
          <Run detail={detail} go={go} />
        ) : (
          <Empty title="This run isn’t in Logs.">
            <Btn onClick={() => go('')}>See today’s runs</Btn>
          </Empty>
        )
      }
    </Loaded>
  )
}

function Run({ detail, go }: { detail: RunDetail; go(route: string): void }) {
  const { run, steps, failure, interrupted, asks, kids = [] } = detail
  const nameOf = useNameOf()
  return (
    <>
      <Head title={`A run of ${nameOf(run.app)}`} />
      <div className="logs-page narrow">
        <header className="logs-title">
          <Logo id={run.app} size={24} />
          <h1>{run.what}</h1>
          <ResultMark result={run.result} />
        </header>
        {failure && <Failed problem={problemIn(failure)} />}
        {interrupted && <p className="logs-quiet">{interrupted.line}</p>}
        <ItsAsks runs={[run.id, ...kids.map(({ id }) => id)]} waits={asks} />
        <RunFacts detail={detail} go={go} />
        <RunPresses detail={detail} go={go} />
        {steps.length > 0 && (
          <section className="logs-steps">
            <Label>What it did</Label>
            <Steps steps={steps} />
          </section>
        )}
        <Made detail={detail} />
        <Around detail={detail} go={go} />
      </div>
    </>
  )
}

/** Why an automation stopped short isn’t left behind “More”. */
function problemIn({ line, fix, technical = '' }: NonNullable<RunDetail['failure']>) {
  if (line !== STOPPED_SHORT || fix) return { line, fix, detail: technical }
  const [reason = '', ...more] = technical.split('\n')
  return { line, fix: upperFirst(reason), detail: more.join('\n') }
}

/** What the run waits for, itself or in what lies under it, to be answered here. */
function ItsAsks({ runs, waits }: { runs: string[]; waits?: true }) {
  const { view: asks = [] } = useRead<Ask[]>('/asks', ({ kind }) => kind === 'ask')
  const own = asks.filter(({ run }) => run !== undefined && runs.includes(run))
  if (own.length === 0) return waits && <p className="logs-quiet">It waits for you.</p>
  return own.map((ask) => <AskCard key={ask.id} ask={ask} />)
}
