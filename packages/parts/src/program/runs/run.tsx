import { Fork, took, usd, when } from '#packages/ui'
import type { ShownRun } from '../types.ts'
import { RunSteps } from './run-steps.tsx'
import { lineOfRun, stateOfRun } from './run-words.ts'

/** One run in a line, which opens to its steps, its result and why it failed. */
export function ProgramRun(props: {
  run: ShownRun
  /** The path on the door of its automation’s runs: "/inbox/automations/1/runs". */
  runs: string
}) {
  const { run, runs } = props
  const { at, ms, cost } = run
  return (
    <Fork
      title={lineOfRun(run)}
      state={stateOfRun(run)}
      facts={[took(ms / 1000), usd(cost), when(at)]}
    >
      <RunSteps id={run.id} runs={runs} />
    </Fork>
  )
}
