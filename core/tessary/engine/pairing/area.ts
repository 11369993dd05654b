import { background } from '../background.ts'
import type { Area } from '../types/areas.ts'
import { dropPairing, pairingAtStart } from './held-pairing.ts'
import { pairNews } from './pair-news.ts'

/** How phones, computers and machines come onto the person’s list, and off it. */
export const pairing: Area = {
  answers: { pairNews },
  resume: (n) => void background(n, 'taking up the open pairing', () => pairingAtStart(n)),
  forget: (n) => dropPairing(n),
}
