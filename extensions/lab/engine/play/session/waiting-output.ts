import { perEngine } from '#packages/engine'
import type { PlaySession } from '../../types/play.ts'

/** What programs printed that their cards’ blocks and screens haven’t taken yet. Windows have it. */
export const waitingOutput = perEngine(() => new Map<PlaySession, string>())
