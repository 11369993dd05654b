import { useRef } from 'react'
import { Failed, Loaded, Logo, Pulse, took, usd, useRead } from '#packages/ui'
import { useUnfolded } from '../../chat/thread/use-unfolded.ts'
import type { ShownRun } from '../types.ts'
import { RunOutput } from './run-output.tsx'

type Step = NonNullable<ShownRun['nodes']>[number]

const STATES = { failed: 'failed', refused: 'refused', skipped: 'skipped', waiting: 'waiting' }

/** A run step by step, read once it is opened. */
export function RunSteps({ id, runs }: { id: string; runs: string }) {
  const place = useRef<HTMLDivElement>(null)
  const isSeen = useUnfolded(place)
  const reading = useRead<ShownRun>(
    isSeen ? `${runs}/${encodeURIComponent(id)}` : undefined,
    (event) =>
      (event.kind === 'run' && event.id === id) || (event.kind === 'step' && event.run === id),
  )
  return (
    <div ref={place} className="p-run">
      {isSeen && (
        <Loaded reading={reading} doing="Reading the run">
          {({ failed, nodes = [], result }) => (
            <>
              <Failed problem={failed} />
              <ol className="c-steps">
                {nodes.map((step) => (
                  <StepLine key={`${step.id} ${step.item}`} step={step} />
                ))}
              </ol>
              <RunOutput output={result} />
            </>
          )}
        </Loaded>
      )}
    </div>
  )
}

function StepLine({ step }: { step: Step }) {
  const { kind, function: called, does, input, state, reason, ms, cost, output, item } = step
  const facts = [
    state in STATES ? STATES[state as keyof typeof STATES] : undefined,
    ms > 0 ? took(ms / 1000) : undefined,
    cost > 0 ? usd(cost) : undefined,
  ]
  return (
    <li className={state === 'refused' ? 'failed' : state}>
      <Logo id={called?.split('.')[0] ?? kind} size={14} />
      <span>
        {state === 'running' ? <Pulse>{does}</Pulse> : does}
        {item && <small> · item {item.join(' of ')}</small>}
        {input && <small className="c-detail">{input}</small>}
        {reason && <small className="c-detail">{reason}</small>}
        <RunOutput output={output} />
      </span>
      <small>{facts.filter(Boolean).join(' · ')}</small>
    </li>
  )
}
