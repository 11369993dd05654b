import { setImmediate as nextTurn } from 'node:timers/promises'
import { expectedFailure, present, TessaryError } from '#packages/contracts'
import { pileFor } from '../../places/workspace.ts'
import { engineRun } from '../../runs/engine-run.ts'
import { lab } from '../../state/lab.ts'
import type { BringAsk, BringOptions, Brought, ReadData } from '../../types/bring.ts'
import { bringData } from './bring-data.ts'
import { planOf } from './bring-plan.ts'

/** Brings data of another app into an experiment, as one run. Throws only before that run begins. */
export async function bringIn(
  experiment: string,
  ask: BringAsk,
  options: BringOptions,
): Promise<Brought> {
  pileFor(experiment)
  const plan = planOf(ask)
  let brought: Omit<Brought, 'record'> | undefined
  const ran = `Bringing in from ${plan.from}`
  const { done } = engineRun(experiment, 'data', ran, {}, options.by, async (run) => {
    const read = readAs(options.caller)
    const { allowed, rows } = options
    const bringing = present({ experiment, name: plan.name, run, read, allowed })
    try {
      brought = await bringData(plan, bringing, rows)
    } catch (error) {
      // A full disk has words of its own.
      throw expectedFailure(error) ?? error
    }
    return { ok: true }
  })
  const record = await done
  if (record.state === 'done' && brought) return { record, ...brought }
  const failed = record.error ?? record.stopped?.line ?? 'nothing came in'
  return { record, file: '', bytes: 0, line: record.ran, failed }
}

function readAs(caller: BringOptions['caller']): ReadData {
  const { e } = lab()
  return async (name, args) => {
    const card = await e.dispatch(name, args, caller)
    // A thousand pages that an app reads at once would be one long wait for everybody else.
    await nextTurn()
    if (card.state === 'failed') throw new TessaryError(card.error?.line ?? card.summary)
    return card
  }
}
