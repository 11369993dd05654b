import { background } from '../background.ts'
import type { Area } from '../types/areas.ts'
import { adoptAtStart } from './adopt-own.ts'
import { forgetClaims } from './claims.ts'
import { joinAtStart } from './machine-joining.ts'
import { haltJoining, stopJoining } from './stop-joining.ts'
import { haltLite, stopLite } from './stop-lite.ts'

/** How this home comes to its handle. */
export const joining: Area = {
  start: (n) => () => {
    haltJoining(n)
    haltLite(n)
  },
  resume(n) {
    void background(n, 'joining by the join that was given', () => joinAtStart(n))
    adoptAtStart(n)
  },
  async forget(n) {
    stopLite(n)
    forgetClaims(n)
    await stopJoining(n)
  },
}
