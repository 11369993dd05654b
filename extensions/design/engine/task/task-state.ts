import { isRecord, present, type Task } from '#packages/contracts'
import { design } from '../store/design.ts'
import type { DesignProject } from '../types/project.ts'
import type { DesignWork, FixButton } from '../types/work.ts'
import { taskDrawer } from './drawer.ts'

export const isWorking = ({ state }: Task) => state === 'working' || state === 'waiting'

/** Why the task failed, in its drawer’s words, with what to do. */
export function taskError(task: Task, { id, error }: DesignProject): DesignWork['error'] {
  if (task.state !== 'failed' || !error) return undefined
  const call = 'design.task'
  // As many drawings as before, by the same drawer: else it could cost what nobody asked for.
  const { model, ...asked } = askedOf(task)
  const input = { ...asked, goal: error.request || task.title, project: id }
  const builtin = { ...input, by: { helper: 'builtin' } }
  const fix: FixButton[] = [
    ...(error.fix.act === 'builtin'
      ? [{ label: 'Draw it with Built-in', call, input: builtin }]
      : []),
    ...(error.fix.act === 'settings'
      ? [{ label: 'Open Spending', open: '#/settings/spending' }]
      : []),
    { label: 'Ask again', call, input: present({ ...input, model }) },
  ]
  const quote = error.quote
    ? { who: `${taskDrawer(task.id)?.name ?? 'Design'} said`, text: error.quote }
    : undefined
  return present({ line: error.line, quote, fix })
}

/** The input of the call that started it. */
function askedOf({ run }: Task): Record<string, unknown> {
  const input = typeof run === 'string' ? design().e.runs.get(run)?.input : undefined
  return isRecord(input) ? input : {}
}
