import { memo, useState } from 'react'
import { Diff } from '#packages/parts/src/diff/index.ts'
import { Failed, MARKS, Mark, Pulse, read, took, usePress } from '#packages/ui'
import type { StepItem } from '../../engine/types.ts'
import { sessionPath } from './use-session.ts'

/** Where a step is read whole. */
export interface StepPlace {
  session: string
  project: string
}

/** What the helper did with one tool: its output when it is opened, and what it changed. */
export const StepRow = memo(function StepRow(props: { step: StepItem; place: StepPlace }) {
  const { place } = props
  const [whole, setWhole] = useState<StepItem>()
  const step = whole ?? props.step
  const { tool, target, state, secs, output, diff = [], exit, cut } = step
  const { press, busy, problem } = usePress()

  async function readWhole() {
    const path = `${sessionPath(place.session)}/steps/${encodeURIComponent(step.id)}`
    const answer = await read<StepItem | null>(
      `${path}?${new URLSearchParams({ project: place.project })}`,
    )
    if (answer) setWhole(answer)
  }

  const failed = state === 'failed' || Boolean(exit)
  const facts = [
    state === 'waiting' && 'waits for you',
    exit ? `ended with ${exit}` : state === 'failed' && 'failed',
    secs !== undefined && secs > 1 && took(secs),
  ].filter(Boolean)
  const head = (
    <>
      <b>{tool}</b>
      <span className="code-target" title={target}>
        {state === 'doing' ? <Pulse>{target}</Pulse> : target}
      </span>
      <small className={failed ? 'failed' : state}>{facts.join(' · ')}</small>
    </>
  )
  return (
    <div className="code-step" data-step={step.id}>
      {output ? (
        <details
          onToggle={({ currentTarget }) => currentTarget.open && cut && !busy && press(readWhole)}
        >
          <summary className="code-step-head">
            {head}
            <Mark mark={MARKS.RIGHT} size={10} />
          </summary>
          <pre>{output}</pre>
        </details>
      ) : (
        <div className="code-step-head">{head}</div>
      )}
      {diff.map((one) => (
        <Diff key={one.path} diff={one} onWhole={cut && readWhole} />
      ))}
      <Failed problem={problem} />
    </div>
  )
})
