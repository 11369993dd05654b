import { perEngine } from '#packages/engine'
import { storage } from '../storage/index.ts'

/** What Logs has of the engine in hand; every module may read it. */
export const logs = perEngine((e) => ({ e, agains: e.store.open(storage).data.logs_again }))
