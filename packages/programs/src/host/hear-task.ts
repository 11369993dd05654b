import type { SteeringHandle } from '#packages/agent'
import type { Engine } from '#packages/engine'

/** How often a turn looks for words that were said to its task. */
const POLL_MS = 400

/** Has a turn hear what is said to its task. `end` gives what came too late for it. */
export function hearTask(
  { tasks, every }: Pick<Engine, 'tasks' | 'every'>,
  { task, steering }: { task: string; steering: SteeringHandle },
): { end(): string[] } {
  const late: string[] = []

  function hear() {
    const texts = tasks.unread(task).filter((text) => text.trim())
    late.push(...texts.filter((text) => !steering.steer(text)))
  }
  const stop = every(POLL_MS, 'words said to a maker’s task', hear)
  return {
    end() {
      stop()
      hear()
      return late
    },
  }
}
