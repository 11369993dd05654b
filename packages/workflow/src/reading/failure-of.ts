import type { Runs } from '#packages/runs'
import { STOPPED } from '../run/under-way.ts'
import type { NodeView, RunFailure, RunReading, WorkflowRun } from '../types.ts'
import { fixOf } from './fix-of.ts'

/** Why a run that didn’t end well did so. */
export function failureOf(
  { id, reason }: Pick<WorkflowRun, 'id' | 'reason'>,
  state: RunReading['state'],
  nodes: readonly NodeView[],
  runs: Pick<Runs, 'children'>,
): RunFailure {
  if (state === 'unfinished') {
    const line = 'It didn’t finish: the Tessary closed while it ran.'
    return { node: null, line, fix: 'Run it again.' }
  }
  if (state === 'stopped') return { node: null, ...fixOf(STOPPED) }
  const failed = nodes.find((node) => node.state === 'failed' || node.state === 'refused')
  if (!failed) return { node: null, ...fixOf(reason ?? 'it stopped short') }

  const { does, item } = failed
  const node = item ? `${failed.id} (item ${item.join(' of ')})` : failed.id
  // The function’s own words say more than what its caller kept of them.
  const called =
    failed.function === undefined
      ? undefined
      : runs
          .children(id)
          .find((run) => run.function === failed.function && run.state === 'failed' && run.error)
  if (!called?.error) return { node, does, ...fixOf(failed.reason ?? 'it failed', node) }
  const { line, fix = fixOf(line, node).fix } = called.error
  return { node, does, line, fix }
}
