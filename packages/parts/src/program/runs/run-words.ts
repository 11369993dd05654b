import { count, upperFirst } from '#packages/contracts'
import type { ShownRun } from '../types.ts'

const STARTED: Record<string, string> = {
  you: 'by your press',
  agent: 'by its agent',
  schedule: 'by itself',
}

/** What a run does now, or why it ran and what came of it: "On Tom’s message: Folded it". */
export function lineOfRun(run: ShownRun): string {
  const { state, now, line, start, by } = run
  if (state === 'running') return now ?? 'Running'
  if (line) return line
  const why = start ?? STARTED[by] ?? ''
  const outcome = outcomeOf(run)
  return outcome ? [upperFirst(why), outcome].filter(Boolean).join(': ') : `Ran ${why}`.trim()
}

/** "3 items · revision 2" */
export function factsOfRun({ items, revision, working }: ShownRun): string {
  const facts = [
    items > 1 && count(items, 'item'),
    working ? 'the files as they were then' : revision > 0 && `revision ${revision}`,
  ]
  return facts.filter(Boolean).join(' · ')
}

function outcomeOf({ failed, told = [], kept = [], result }: ShownRun): string | undefined {
  const [firstLine] = result?.text?.split('\n') ?? []
  return failed?.line ?? told[0] ?? kept[0]?.title ?? firstLine
}
