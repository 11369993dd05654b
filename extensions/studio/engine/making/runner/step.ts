import type { RunStep, StepState } from '#packages/contracts'
import { studio } from '../../state/studio.ts'

/** Ends the line that the run shows while its request is made. */
export type EndStep = (state: StepState, text: string) => void

/**
 * Shows the line on the run; one that a restart left there goes on. A disk that has no room for it
 * keeps nothing from being made.
 */
export function beginStep(run: string | undefined, text: string): EndStep {
  const { e } = studio()
  const { runs } = e
  let id: string | undefined
  const show = (write: () => void) => {
    try {
      write()
    } catch (error) {
      e.log(`studio: a step of ${run} couldn’t be written`, error)
    }
  }
  show(() => {
    if (run === undefined || !runs.get(run)) return
    const isSame = (step: Pick<RunStep, 'text' | 'state'>) =>
      step.text === text && step.state === 'doing'
    id = (runs.lastStepsOf(run).find(isSame) ?? runs.step(run, text, { app: 'studio' })).id
  })
  return (state, ended) => show(() => id && runs.updateStep(id, { state, text: ended }))
}
