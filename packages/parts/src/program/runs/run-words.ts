import { upperFirst } from '#packages/contracts'
import type { ShownRun } from '../types.ts'

const STARTED_BY: Record<string, string> = {
  you: 'when you pressed',
  agent: 'for its agent',
  schedule: 'by itself',
}

/** What a run does or came to, in one line. */
export function lineOfRun(run: ShownRun): string {
  const { state, now, failed, line, start, by, told = [], kept = [] } = run
  if (state === 'running') return now ?? 'Running'
  if (failed) return failed.line
  if (line) return line
  const [result] = [...told, ...kept.map(({ title }) => title)]
  return result ?? upperFirst(`ran ${start ?? STARTED_BY[by] ?? ''}`.trim())
}

export function stateOfRun({ state }: Pick<ShownRun, 'state'>) {
  if (state === 'running') return 'working'
  return state === 'unfinished' ? 'stopped' : state
}
