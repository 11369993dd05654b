import { useState } from 'react'
import { count } from '#packages/contracts'
import { Fork } from '#packages/ui'
import type { StepItem } from '../../engine/types.ts'
import { type StepPlace, StepRow } from './step-row.tsx'
import { stretchesOf } from './stretches.ts'

interface StepsProps {
  steps: readonly StepItem[]
  place: StepPlace
}

/** Steps that follow each other. Where the helper only looked around for long, they are folded. */
export function Steps({ steps, place }: StepsProps) {
  return (
    <div className="code-steps">
      {stretchesOf(steps).map(({ steps: stretch, folded }) =>
        folded ? (
          <Folded key={stretch[0]?.id} steps={stretch} place={place} />
        ) : (
          <Rows key={stretch[0]?.id} steps={stretch} place={place} />
        ),
      )}
    </div>
  )
}

/** There may be thousands, so they are drawn once they are opened. */
function Folded({ steps, place }: StepsProps) {
  const [isOpen, setOpen] = useState(false)
  const tools = [...new Set(steps.map(({ tool }) => tool))].slice(0, 4).join(', ')
  return (
    <div onClickCapture={() => setOpen(true)}>
      <Fork title={`${count(steps.length, 'step')}: ${tools}`} state="done">
        <div className="code-steps">{isOpen && <Rows steps={steps} place={place} />}</div>
      </Fork>
    </div>
  )
}

function Rows({ steps, place }: StepsProps) {
  return steps.map((step) => <StepRow key={step.id} step={step} place={place} />)
}
