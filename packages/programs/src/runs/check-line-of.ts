import { usd } from '#packages/contracts'
import type { AutomationRun, CheckLineWords, RunView } from '../types.ts'

/** US dollars that a check run may spend. */
export const CHECK_LIMIT = 0.25

type Tried = Pick<AutomationRun | RunView, 'state' | 'cost' | 'line'> & {
  reason?: string
  nodes?: { id: string; state: string; reason?: string }[]
  held?: AutomationRun['held']
}

/** A try in one line with what it cost. One that got to run has a sentence of its own already. */
export function checkLineOf(run: Tried, { head, parts, nothing }: CheckLineWords): string {
  const cost = usd(run.cost)
  if (run.line) return `${run.line.replace(/[.\s]+$/, '')} · ${cost}`
  if (run.state === 'done') {
    const phrases = parts(run.held ?? []).filter((phrase) => phrase !== '')
    return `${head}: ${phrases.join(', ') || nothing} · ${cost}`
  }
  const failed = run.nodes?.find(({ state }) => state === 'failed' || state === 'refused')
  const [reason = ''] = (failed?.reason ?? run.reason ?? 'it stopped short').split('\n')
  const ended = run.state === 'stopped' ? 'was stopped' : 'failed'
  const where = failed ? ` at ${failed.id}` : ''
  return `${head}: it ${ended}${where}: ${reason.replace(/\.$/, '')} · ${cost}`
}
