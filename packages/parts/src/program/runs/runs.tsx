import type { ShownRun } from '../types.ts'
import { ProgramRun } from './run.tsx'

/** Runs, newest first; `runs` of each is their path on the door. */
export function ProgramRuns({ list, runs }: { list: readonly ShownRun[]; runs: string }) {
  return (
    <ol className="p-runs">
      {list.map((run) => (
        <li key={run.id}>
          <ProgramRun run={run} runs={runs} />
        </li>
      ))}
    </ol>
  )
}
