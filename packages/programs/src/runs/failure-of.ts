import type { Runs } from '#packages/runs'
import { fixOf, type NodeView, type RunFailure } from '#packages/workflow'
import type { RunView } from '../types.ts'

interface Ended {
  id: string
  state: RunView['state']
  reason?: string
  nodes: NodeView[]
}

/** Why a run didn’t come to its end, and what to do about it; undefined for one that did. */
export function failureOf(
  { id, state, reason, nodes }: Ended,
  runs: Pick<Runs, 'children'>,
): RunFailure | undefined {
  if (state === 'running' || state === 'done') return undefined
  if (state === 'unfinished') {
    const line = 'It didn’t finish: the Tessary closed while it ran.'
    return { node: null, line, fix: 'Run it again.' }
  }
  if (state === 'stopped') return { node: null, ...fixOf('the run was stopped') }
  const failed = nodes.find((node) => node.state === 'failed' || node.state === 'refused')
  if (!failed) return { node: null, ...fixOf(reason ?? 'it stopped short') }

  const node = failed.item ? `${failed.id} (item ${failed.item.join(' of ')})` : failed.id
  // The called function’s own words say more than what the step made of them.
  const error =
    failed.function &&
    runs.children(id).find((run) => run.function === failed.function && run.state === 'failed')
      ?.error
  const words = fixOf((error ? error.line : failed.reason) ?? 'it failed', node)
  return {
    node,
    does: failed.does,
    ...(error ? { line: error.line, fix: error.fix ?? words.fix } : words),
  }
}
