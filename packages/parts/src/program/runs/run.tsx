import { Fork, took, usd, when } from '#packages/ui'
import type { ShownRun } from '../types.ts'
import { RunWhole } from './run-whole.tsx'
import { lineOfRun } from './run-words.ts'

const STATES = { running: 'working', unfinished: 'stopped' } as const

/** One run in a line, which opens to all that it did. */
export function ProgramRun(props: {
  run: ShownRun
  /** The path on the door of its automation’s runs: "/inbox/automations/1/runs". */
  runs: string
}) {
  const { run, runs } = props
  const { id, state, at, ms, cost } = run
  return (
    <Fork
      title={lineOfRun(run)}
      state={state === 'running' || state === 'unfinished' ? STATES[state] : state}
      facts={[took(ms / 1000), usd(cost), when(at)]}
    >
      <RunWhole id={id} runs={runs} />
    </Fork>
  )
}
