import { count, upperFirst } from '#packages/contracts'
import type { ShownRun } from '../types.ts'

const STARTED: Record<string, string> = {
  you: 'by your press',
  agent: 'by its agent',
  schedule: 'by itself',
}

/** What a run does or came to, in one line. */
export function lineOfRun(run: ShownRun): string {
  const { state, now, failed, line, told = [], kept = [], result } = run
  if (state === 'running') return now ?? 'Running'
  const [outcome] = [
    failed?.line,
    line,
    told[0],
    kept[0]?.title,
    result?.text?.split('\n')[0],
  ].filter(Boolean)
  return outcome ?? `Ran ${startOfRun(run)}`.trim()
}

/** "On 3 new messages · 3 items · revision 2" */
export function factsOfRun(run: ShownRun): string {
  const { items, revision, working } = run
  const facts = [
    upperFirst(startOfRun(run)),
    items > 1 && count(items, 'item'),
    working ? 'the files as they were then' : revision > 0 && `revision ${revision}`,
  ]
  return facts.filter(Boolean).join(' · ')
}

function startOfRun({ start, by }: ShownRun): string {
  return start ?? STARTED[by] ?? ''
}
