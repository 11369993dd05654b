import { type By, type RunHandle, TessaryError } from '#packages/contracts'
import type { Ledger } from '../ledger/types.ts'
import type { RoleName, Who, Worker } from './types.ts'

interface Choice {
  ledger: Pick<Ledger, 'ready' | 'hold'>
  must: Who['must']
  refusal: Who['refusal']
  refresh: Who['refresh']
}

/** How a piece of work begins: who does it, whether the month has room for it, its first step. */
export function startingWork({ ledger, must, refusal, refresh }: Choice) {
  async function mustAfford(usd: number, work?: RoleName, provider?: string) {
    await ledger.ready()
    refuseOver(usd, work, provider)
  }

  function refuseOver(...asked: Parameters<Who['refusal']>) {
    const refused = refusal(...asked)
    if (refused) throw new TessaryError(refused.line, { fix: refused.fix, status: 402 })
  }

  const holdFor: Who['holdFor'] = async (usd, work, provider) => {
    await ledger.ready()
    // Nothing may come between the two: calls made at once would all pass.
    refuseOver(usd, work, provider)
    return ledger.hold(usd, provider)
  }

  const settle: Who['settle'] = async (work, by = {}, { times = 1 } = {}) => {
    await refresh()
    const worker = isWorker(by) ? by : must(work.app, work.role, by)
    // Without a connection it isn’t settled yet what is paid: Studio prices each of its requests.
    if (worker.tier === 'paid' && worker.providerId) {
      await mustAfford((worker.estimate ?? 0) * times, work, worker.providerId)
    }
    return worker
  }

  const start: Who['start'] = async ({ run }, work, by, options) => {
    const worker = await settle(work, by, options)
    noteWorker(run, worker)
    return worker
  }

  return { mustAfford, holdFor, settle, start }
}

function isWorker(by: By | Worker): by is Worker {
  return 'line' in by
}

/** Names who works on a run in its first step. */
export function noteWorker(run: Pick<RunHandle, 'step' | 'plan' | 'provider'>, worker: Worker) {
  const { id, helper, model, name, logo, line, provider, tier } = worker
  run.step(line, { logo }).done()
  if (tier === 'subscription') run.plan()
  run.provider(provider, { id: helper ? id : model, name, logo })
}
