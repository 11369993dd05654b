import { useState } from 'react'
import { count } from '#packages/contracts'
import { Btn, Pulse, took, usd } from '#packages/ui'
import { StepMark } from '../step-mark.tsx'
import type { ShownRun } from '../types.ts'
import { RunOutput } from './run-output.tsx'

type Step = NonNullable<ShownRun['nodes']>[number]

/** A loop over a thousand messages has thousands of steps. */
const FIRST = 50

const STATES: Partial<Record<Step['state'], string>> = {
  waiting: 'waiting',
  failed: 'failed',
  refused: 'refused',
  skipped: 'skipped',
}

/** What a run did, step by step, with what each was given and gave back. */
export function RunSteps({ steps }: { steps: readonly Step[] }) {
  const [isOpen, setOpen] = useState(false)
  if (steps.length === 0) return
  const rest = isOpen ? 0 : steps.length - FIRST
  return (
    <>
      <ol className="c-steps">
        {(isOpen ? steps : steps.slice(0, FIRST)).map((step) => (
          <StepLine key={`${step.id} ${step.item}`} step={step} />
        ))}
      </ol>
      {rest > 0 && (
        <Btn kind="quiet sm" onClick={() => setOpen(true)}>
          {`Show ${count(rest, 'more step')}`}
        </Btn>
      )}
    </>
  )
}

function StepLine({ step }: { step: Step }) {
  const { kind, function: called, does, input, state, reason, ms, cost, output, item } = step
  const facts = [STATES[state], ms > 0 && took(ms / 1000), cost > 0 && usd(cost)]
  return (
    <li className={state === 'refused' ? 'failed' : state}>
      <StepMark logo={called?.split('.')[0]} kind={kind} />
      <div>
        <span className="p-run-does" title={does}>
          {state === 'running' ? <Pulse>{does}</Pulse> : does}
        </span>
        {item && <small className="c-detail">item {item.join(' of ')}</small>}
        {input && <small className="c-detail">{input}</small>}
        {reason && <small className="c-detail">{reason}</small>}
        <RunOutput output={output} />
      </div>
      <small>{facts.filter(Boolean).join(' · ')}</small>
    </li>
  )
}
