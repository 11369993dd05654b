import { changed, studio } from '../../state/studio.ts'
import { getRequest } from '../records/lookups.ts'
import type { MakingRequest, PaidCalls } from '../types/records.ts'
import type { MakingRunContext } from '../types/run.ts'

const PROGRESS_MS = 250

type Told = 'progress' | 'setProviderRef' | 'willPay' | 'callOut'

/**
 * What a service tells of a request while it makes it. Each word on money is written before anything
 * else happens, so that a stop or a crash right after it loses no charge. What can’t be written is no
 * reason to lose a result that is paid for, only to pay for nothing more.
 */
export function runContext(ctx: Omit<MakingRunContext, Told>): MakingRunContext {
  const { e, closed, requests } = studio()
  const { id, project } = ctx.run
  let progressAt = Number.NEGATIVE_INFINITY

  /** Once it has ended, its charge is written already. */
  function note(change: (request: MakingRequest) => Partial<MakingRequest>) {
    const request = closed.aborted ? undefined : getRequest(id)
    if (request?.status === 'running') requests.put({ ...request, ...change(request) })
  }

  function noteCalls(change: (calls: PaidCalls) => Partial<PaidCalls>) {
    note(({ calls = { all: 1, out: 0, cost: 0 } }) => ({ calls: { ...calls, ...change(calls) } }))
  }

  function goOnWithout(write: () => void) {
    try {
      write()
    } catch (error) {
      e.log(`studio: how ${id} goes on couldn’t be written`, error)
    }
  }

  return {
    ...ctx,
    progress(share) {
      const now = performance.now()
      if (ctx.signal.aborted || now - progressAt < PROGRESS_MS) return
      progressAt = now
      goOnWithout(() => note(() => ({ progress: Math.min(1, Math.max(0, share)) })))
      changed('make', project)
    },
    setProviderRef(ref) {
      const write = () => note(() => (ref === undefined ? { ref, calls: undefined } : { ref }))
      // With no call out, the service gets it only after this.
      const isSent = ref === undefined || closed.aborted || getRequest(id)?.calls?.out
      if (isSent) goOnWithout(write)
      else write()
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
        goOnWithout(() =>
          noteCalls((calls) => ({
            out: calls.out - 1,
            cost: calls.cost + (cost ?? (ctx.estimate ?? 0) / Math.max(1, calls.all)),
            ...(cost === null && { guessed: true }),
          })),
        )
      }
    },
  }
}
