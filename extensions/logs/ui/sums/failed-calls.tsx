import { useState } from 'react'
import { count, dateWords } from '#packages/contracts'
import { Empty, Head, Loaded, Tabs, useRead } from '#packages/ui'
import type { FailureReport, FunctionFailures } from '../../engine/failures.ts'
import { FailedShape } from './failed-shape.tsx'
import { modelWords, timesWords } from './failure-words.ts'

/** The calls that models made and that failed, added up by function or by what went wrong. */
export function FailedCalls() {
  const reading = useRead<FailureReport>(
    '/logs/failures',
    (event) => event.kind === 'app' && event.app === 'logs',
  )
  return (
    <>
      <Head title="Failed calls of models" />
      <Loaded reading={reading} doing="Adding up the calls that failed">
        {(report) =>
          report.total > 0 ? (
            <Report report={report} />
          ) : (
            <Empty title={`No call has failed since ${dateWords(report.since, DAY)}.`} />
          )
        }
      </Loaded>
    </>
  )
}

const DAY = { day: 'numeric', month: 'long' } as const

function Report({ report }: { report: FailureReport }) {
  const { total, got, since, byFunction, byShape } = report
  const [by, setBy] = useState<'function' | 'shape'>('function')
  return (
    <div className="logs-page narrow">
      <p className="logs-quiet">
        {`${count(total, 'call')} since ${dateWords(since, DAY)}. The models got round ${got} of them.`}
      </p>
      <Tabs
        value={by}
        tabs={[
          { value: 'function', label: 'By what was called', count: byFunction.length },
          { value: 'shape', label: 'By what went wrong', count: byShape.length },
        ]}
        onChange={(next) => setBy(next)}
      />
      {by === 'function' &&
        byFunction.map((called) => <FailedFunction key={called.fn} called={called} />)}
      {by === 'shape' && (
        <ul className="logs-shapes">
          {byShape.map(({ shape, count: times, fns }) => (
            <li key={shape}>
              <span>{shape || 'No words'}</span>
              <small>{fns.join(', ')}</small>
              <b>{times}</b>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}

function FailedFunction({ called }: { called: FunctionFailures }) {
  const { fn, models, shapes } = called
  return (
    <section className="k-card">
      <header>
        <h3>{fn || 'No name'}</h3>
        <span className="logs-quiet">{timesWords(called)}</span>
      </header>
      <p className="logs-quiet">{modelWords(models)}</p>
      {shapes.map((shape) => (
        <FailedShape key={shape.shape} failures={shape} alone={shapes.length === 1} />
      ))}
    </section>
  )
}
