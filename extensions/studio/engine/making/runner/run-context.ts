import { changed, studio } from '../../state/studio.ts'
import { getRequest } from '../records/lookups.ts'
import type { MakingRequest, PaidCalls } from '../types/records.ts'
import type { MakingRunContext } from '../types/run.ts'

const PROGRESS_MS = 250

type Told = 'progress' | 'setProviderRef' | 'willPay' | 'callOut'

/**
 * What a service tells of a request while it makes it. Each word on money is written before anything
 * else happens, so that a stop or a crash right after it loses no charge.
 */
export function runContext(
  ctx: Omit<MakingRunContext, Told>,
  { closed = studio().closed } = {},
): MakingRunContext {
  const { id } = ctx.run
  let progressAt = Number.NEGATIVE_INFINITY

  /** Once it has ended, its charge is written already. */
  function note(change: (request: MakingRequest) => Partial<MakingRequest>) {
    const request = closed.aborted ? undefined : getRequest(id)
    if (request?.status !== 'running') return
    studio().requests.put({ ...request, ...change(request) })
  }

  function noteCalls(change: (calls: PaidCalls) => Partial<PaidCalls>) {
    note(({ calls = { all: 1, out: 0, cost: 0 } }) => ({ calls: { ...calls, ...change(calls) } }))
  }

  return {
    ...ctx,
    progress(share) {
      const now = performance.now()
      if (ctx.signal.aborted || now - progressAt < PROGRESS_MS) return
      progressAt = now
      note(() => ({ progress: Math.min(1, Math.max(0, share)) }))
      changed('make', ctx.run.project)
    },
    setProviderRef(ref) {
      note(() => (ref === undefined ? { ref, calls: undefined } : { ref }))
    },
    willPay(all) {
      noteCalls(() => ({ all }))
    },
    callOut() {
      noteCalls(({ out }) => ({ out: out + 1 }))
      let isOut = true
      return (cost) => {
        if (!isOut) return
        isOut = false
        noteCalls((calls) => ({
          out: calls.out - 1,
          cost: calls.cost + (cost ?? (ctx.estimate ?? 0) / Math.max(1, calls.all)),
        }))
      }
    },
  }
}
