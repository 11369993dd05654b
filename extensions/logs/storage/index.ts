import { defineStorage, rows } from '#packages/store'
import type { AgainRow } from '../engine/types.ts'

/** The runs themselves are the engine’s. */
export const storage = defineStorage({
  id: 'logs',
  kind: 'extension',
  data: { logs_again: rows<AgainRow>('of', 'at') },
})
