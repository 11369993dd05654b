import { Fork, when } from '#packages/ui'
import { RunWhole } from '../runs/run-whole.tsx'
import type { LineOf } from '../types.ts'

/** A try that held back all that it would have changed. Its line ends with what it cost. */
export function Check({ check, runs }: { check: LineOf<'check'>; runs: string }) {
  const { at, line, run, state } = check
  return (
    <Fork
      title={line}
      state={state === 'failed' || state === 'stopped' ? state : 'done'}
      facts={[when(at)]}
    >
      <RunWhole id={run} runs={runs} />
    </Fork>
  )
}
