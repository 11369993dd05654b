import type { StepState } from '#packages/contracts'
import { studio } from '../../state/studio.ts'

/** Ends the line that the run shows while its request is made. */
export type EndStep = (state: StepState, text: string) => void

/** Shows the line on the run; one that a restart left there goes on. */
export function beginStep(run: string | undefined, text: string): EndStep {
  const { runs } = studio().e
  if (run === undefined || !runs.get(run)) return () => {}
  const before = runs.lastStepsOf(run).find((step) => step.text === text && step.state === 'doing')
  const { id } = before ?? runs.step(run, text, { app: 'studio' })
  return (state, ended) => void runs.updateStep(id, { state, text: ended })
}
