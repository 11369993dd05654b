import { present, type Task } from '#packages/contracts'
import type { DesignProject } from '../types/project.ts'
import type { DesignWork, FixButton } from '../types/work.ts'
import { drawerOf } from './drawer.ts'

export const isWorking = ({ state }: Task) => state === 'working' || state === 'waiting'

/** Why the task failed, in its drawer’s words, with what to do. */
export function errorOf(task: Task, { id, error }: DesignProject): DesignWork['error'] {
  if (task.state !== 'failed' || !error) return undefined
  const goal = error.request || task.title
  const again = { call: 'design.task', input: { goal, project: id } }
  const builtin = { ...again.input, by: { helper: 'builtin' } }
  const fix: FixButton[] = [
    ...(error.fix.act === 'builtin'
      ? [{ label: 'Draw it with Built-in', call: 'design.task', input: builtin }]
      : []),
    ...(error.fix.act === 'settings'
      ? [{ label: 'Open Spending', open: '#/settings/spending' }]
      : []),
    { label: 'Ask again', ...again },
  ]
  const quote = error.quote
    ? { who: `${drawerOf(task.id)?.name ?? 'Design'} said`, text: error.quote }
    : undefined
  return present({ line: error.line, quote, fix })
}
