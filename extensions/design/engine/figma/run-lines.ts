import type { StepState } from '#packages/contracts'
import { design } from '../store/design.ts'

/** What work tells the run that it reports to; without one nobody hears it. */
export interface RunLines {
  say(text: string, state?: StepState): void
  /** A line that changes while its work goes on. */
  doing(text: string): { update(text: string): void; done(text: string): void }
  /** Sets what the run says that it does. */
  title(text: string): void
  stopped(): boolean
}

export function runLines(run?: string): RunLines {
  const { runs } = design().e
  if (!run) {
    return {
      say() {},
      doing: () => ({ update() {}, done() {} }),
      title() {},
      stopped: () => false,
    }
  }
  return {
    say: (text, state = 'done') => void runs.step(run, text, { state }),
    doing(text) {
      const { id } = runs.step(run, text)
      return {
        update: (changed) => void runs.updateStep(id, { text: changed }),
        done: (changed) => void runs.updateStep(id, { text: changed, state: 'done' }),
      }
    },
    title: (what) => void runs.update(run, { what }),
    stopped: () => runs.isStopped(run),
  }
}
