import { present } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { design } from '../store/design.ts'
import type { TaskDrawer } from '../types/work.ts'

const KEY = 'task.by'
const TIER = { subscription: 'on your plan', free: 'free', paid: 'paid' } as const

const drawers = () => design().h.state.get<Record<string, TaskDrawer>>(KEY, {})

/** Keeps who draws a task, for the card that shows it. Those of tasks that are gone go. */
export function keepBy(task: string, { helper, name, provider, logo, tier }: Worker) {
  const { e, h } = design()
  const others = Object.entries(drawers()).filter(([id]) => e.tasks.get(id))
  const drawer = { name: helper ? provider : name, logo: helper ?? logo, tier: TIER[tier] }
  h.state.set(KEY, { ...Object.fromEntries(others), [task]: present(drawer) })
}

export function taskDrawer(task: string): TaskDrawer | undefined {
  return drawers()[task]
}
