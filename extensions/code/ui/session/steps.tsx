import { count } from '#packages/contracts'
import { Fork } from '#packages/ui'
import type { StepItem } from '../../engine/types.ts'
import { type StepPlace, StepRow } from './step-row.tsx'
import { stretchesOf } from './stretches.ts'

/** Steps that follow each other. Where the helper only looked around for long, they are folded. */
export function Steps({ steps, place }: { steps: readonly StepItem[]; place: StepPlace }) {
  return (
    <div className="code-steps">
      {stretchesOf(steps).map(({ steps: stretch, folded }) => {
        const rows = stretch.map((step) => <StepRow key={step.id} step={step} place={place} />)
        if (!folded) return rows
        const tools = [...new Set(stretch.map(({ tool }) => tool))].slice(0, 4).join(', ')
        return (
          <Fork
            key={stretch[0]?.id}
            title={`${count(stretch.length, 'step')}: ${tools}`}
            state="done"
          >
            <div className="code-steps">{rows}</div>
          </Fork>
        )
      })}
    </div>
  )
}
