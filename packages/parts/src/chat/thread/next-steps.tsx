import { Btn, Press, useReach } from '#packages/ui'
import type { NextStep } from '../items.ts'
import { More } from './more.tsx'
import { labelOfStep, placeOfStep } from './next-step.ts'
import { useAround } from './presses.ts'

/** What the person can do after an answer: press it, or go where it is done. */
export function NextSteps({ steps }: { steps: readonly NextStep[] }) {
  const { go } = useReach()
  const { presses } = useAround()
  if (steps.length === 0) return
  return (
    <div className="c-presses">
      {steps.map((step) => {
        const label = labelOfStep(step)
        const place = placeOfStep(step)
        if (place) {
          return (
            <Btn key={label} kind="sm" onClick={() => go(place)}>
              {label}
            </Btn>
          )
        }
        if (step.act === 'list') return <FileList key={label} label={label} files={step.files} />
        return (
          presses.next && (
            <Press kind="sm" key={label} label={label} onPress={() => presses.next?.(step)} />
          )
        )
      })}
    </div>
  )
}

function FileList({ label, files }: { label: string; files: readonly string[] }) {
  return (
    <More label={label}>
      <ul className="c-list">
        {files.map((file) => (
          <li key={file}>{file}</li>
        ))}
      </ul>
    </More>
  )
}
