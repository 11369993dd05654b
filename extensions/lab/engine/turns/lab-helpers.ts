import { helpersAtWork, perEngine } from '#packages/engine'
import { lab } from '../state/lab.ts'

/** The coding helpers that think in turns, each named by the turn’s key. */
export const labHelpers = perEngine(() => helpersAtWork({ app: 'lab', state: lab().h.state }))

/** Ends the turns’ helpers at the engine’s end, which ends the turns itself. */
export function stopTurnsNow() {
  labHelpers().stopNow()
}
