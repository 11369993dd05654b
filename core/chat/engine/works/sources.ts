import type { ChatEntry } from '#packages/agent'
import type { Card, Run, Task } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { makes } from './studio.ts'

/** What a work card is built from. */
export type WorkSource =
  /** Long work of another app, the run that started it and the card of that call. */
  | { kind: 'task'; task: Task; run?: Run; card?: Card }
  /** Work that makes something without a task. */
  | { kind: 'run'; run: Run; card?: Card }
  | { kind: 'job'; run: Run; card?: Card }

/** The work that a turn handed to other apps, in the order it was started. */
export function sourcesOf(
  { runs, tasks }: Pick<Engine, 'runs' | 'tasks'>,
  run: string | undefined,
  entries: readonly ChatEntry[],
): WorkSource[] {
  const cards = entries.flatMap((entry) => (entry.kind === 'result' ? (entry.card ?? []) : []))
  const children = run === undefined ? [] : runs.children(run)
  const sources = children.flatMap((child): WorkSource[] => {
    const card = child.job?.card ?? cards.find((one) => one.run === child.id)
    const task = card?.task ? tasks.get(card.task) : undefined
    if (task) return [{ kind: 'task', task, run: child, card }]
    if (makes(child)) return [{ kind: 'run', run: child, card }]
    return child.job ? [{ kind: 'job', run: child, card }] : []
  })

  const among = new Set(sources.map(idOf))
  for (const card of cards) {
    const task = card.task && !among.has(card.task) ? tasks.get(card.task) : undefined
    if (!task) continue
    among.add(task.id)
    sources.push({ kind: 'task', task, run: runs.get(card.run), card })
  }
  return sources
}

/** The id of the card that shows the work. */
export function idOf(source: WorkSource): string {
  return source.kind === 'task' ? source.task.id : source.run.id
}

/** A background job that hasn’t ended: its end will wake the chat. */
export function isGoing(run: Run | undefined): boolean {
  return Boolean(run?.job && !run.job.end)
}
