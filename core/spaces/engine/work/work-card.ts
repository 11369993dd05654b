import { type FunctionResult, missing, present } from '#packages/contracts'
import { threadOf } from '../automations/thread.ts'
import { threadOpen } from '../places.ts'
import { runTrace } from '../runs/view.ts'
import type { AutomationThread, AutomationView } from '../types.ts'
import { trialOf } from './trial-of.ts'
import type { WorkedOn } from './worked-on.ts'

const NOT_APPROVED = 'It waits for your approval: nothing runs on its own until then.'

/** How the work on an automation stands, counting what was said and tried since a time. */
export function workCard({ space, name }: WorkedOn, since = 0): FunctionResult {
  const thread = threadOf(space, name)
  const { automation, working } = thread
  if (!automation) throw missing('Spaces has no automation work like that.')

  const items = thread.items.filter(({ at }) => at >= since)
  const lastWords = items
    .filter((item) => item.kind === 'agent')
    .findLast(({ text }) => text !== '')
  const change = items.findLast((item) => item.kind === 'change')
  const check = items.findLast((item) => item.kind === 'check')
  const open = threadOpen(space, automation.name)
  return {
    summary: `“${automation.title}”, ${automation.state}`,
    open,
    data: present({
      space: thread.space.name,
      open,
      automation: shown(automation, thread),
      said: lastWords?.text,
      change: change?.line,
      check: check && { line: check.line, cost: check.cost, state: check.state },
      trial: check?.run ? trialIn({ space, name }, check.run) : undefined,
      line: automation.gate === 'approved' ? undefined : NOT_APPROVED,
      now: working?.now,
    }),
  }
}

function shown(automation: AutomationView, { files }: Pick<AutomationThread, 'files'>) {
  const { title, gate, state, approved, changes, vetted, revision, when, needs = [] } = automation
  const uses = automation.uses.map(({ path, title, language }) => ({
    title,
    language,
    lines: (files[path] ?? '').split('\n').length,
  }))
  return { title, gate, state, approved, changes, vetted, revision, when, needs, uses }
}

function trialIn({ space, name }: WorkedOn, run: string) {
  try {
    return trialOf(runTrace(space, name, run))
  } catch {
    // Its record is gone; its line in the thread says enough.
    return undefined
  }
}
