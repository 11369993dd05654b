import type { GitHubCheck } from '../client/types.ts'

/** https://docs.github.com/en/rest/checks/runs */
const CONCLUSIONS = new Map([
  ['success', 'passed'],
  ['neutral', 'passed'],
  ['skipped', 'skipped'],
  ['cancelled', 'cancelled'],
  ['timed_out', 'timed out'],
  ['action_required', 'needs you'],
  ['stale', 'too old'],
])

/** How a check run stands, in words. */
export function checkState({ status, conclusion }: GitHubCheck): string {
  if (status === 'in_progress') return 'running'
  if (status !== 'completed') return 'waiting'
  return CONCLUSIONS.get(conclusion ?? '') ?? 'failed'
}

const FINE = new Set(['passed', 'skipped'])
const GOING = new Set(['running', 'waiting'])

/** All checks as one word; undefined without any. */
export function checksState(checks: GitHubCheck[]): string | undefined {
  const states = checks.map(checkState)
  if (states.length === 0) return undefined
  if (states.some((state) => !FINE.has(state) && !GOING.has(state))) return 'failed'
  return states.some((state) => GOING.has(state)) ? 'running' : 'passed'
}
