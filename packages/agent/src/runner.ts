import { type By, badInput, HELPER_IDS } from '#packages/contracts'
import type { Worker } from '#packages/models'
import type { AgentDef, AgentDeps, HelperRunner, Runner } from './types.ts'

/** Given as a helper, these mean none. */
const BUILTIN = ['builtin', 'built-in', 'none', 'api']

/**
 * Who works on a turn: the catalogue’s pick for the agent’s role, as far as the agent can run on
 * it. Throws with status 400 when nobody can.
 */
export function runnerOf(agent: AgentDef, by: By = {}, who?: AgentDeps['who']): Runner {
  const onHelper = agent.runners.includes('helper')
  const onModel = agent.runners.includes('builtin')
  const helper = by.helper?.trim().toLowerCase()
  if (helper && !BUILTIN.includes(helper) && !onHelper) {
    throw badInput(`${agent.name} doesn't run on a helper.`, {
      fix: 'Leave by.helper out: a built-in model answers.',
    })
  }
  if (!who) {
    if (!onModel || !by.model) {
      throw badInput(`Nobody is set to think for ${agent.name}.`, {
        fix: 'Pick a model in Settings › Models.',
      })
    }
    return { kind: 'builtin', model: by.model, ...(by.effort ? { effort: by.effort } : {}) }
  }

  const worker = who(agent.owner, agent.role, onHelper ? by : { ...by, helper: 'builtin' })
  if ('refused' in worker) throw badInput(worker.refused, { fix: worker.fix })
  if (worker.kind === 'helper' && !onHelper) {
    throw badInput(`${agent.name} doesn't run on a helper.`)
  }
  if (worker.kind !== 'helper' && !onModel) {
    throw badInput(`${agent.name} runs only on a helper, and none is ready.`, {
      fix: 'Set up Claude Code or Codex in Settings › Accounts.',
    })
  }
  return runnerFor(worker)
}

/** The runner of a turn that this worker does. */
export function runnerFor(worker: Worker): Runner {
  if (worker.kind === 'helper') return helperRunner(worker)
  return {
    kind: 'builtin',
    model: worker.id,
    ...(worker.effort ? { effort: worker.effort } : {}),
    name: worker.name,
    tier: worker.tier === 'free' ? 'free' : 'paid',
    price: worker.priceWords,
  }
}

function helperRunner(worker: Worker): HelperRunner {
  const effort = helperEffort(worker.effort)
  return {
    kind: 'helper',
    helper: helperOf(worker),
    model: worker.model,
    ...(effort ? { effort } : {}),
    name: worker.name,
    tier: 'subscription',
    price: worker.priceWords,
  }
}

function helperOf({ helper, id }: Worker): HelperRunner['helper'] {
  const name = helper ?? id.split('/')[0]
  const helperId = HELPER_IDS.find((each) => each === name)
  if (!helperId) throw new Error(`no coding helper called ${name}`)
  return helperId
}

/** The helpers think at three levels. */
export function helperEffort(effort: string | undefined): HelperRunner['effort'] {
  if (effort === 'max') return 'high'
  if (effort === 'off') return 'low'
  return (['low', 'medium', 'high'] as const).find((level) => level === effort)
}
