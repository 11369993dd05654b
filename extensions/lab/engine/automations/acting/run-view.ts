import { type AutomationRun, language, type RunView, runViewOf } from '#packages/programs'
import { lab } from '../../state/lab.ts'
import { checkLine } from './check-run.ts'

/** A run as the window and the maker read it. */
export function automationRunView(
  id: string,
  run: AutomationRun,
  { steps }: { steps: boolean },
): RunView {
  const { e } = lab()
  return runViewOf(e, run, {
    steps,
    at: `/lab/automations/${encodeURIComponent(id)}`,
    live: () => language(e).live(run.id),
    line: checkLine,
  })
}
