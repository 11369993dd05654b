import { pastRecording } from '#packages/contracts'
import type { FlowConnect } from '../types/index.ts'

/** A database is reached by no seam. */
export const NO_SQL: FlowConnect = {
  async sql() {
    throw pastRecording('A database')
  },
}
