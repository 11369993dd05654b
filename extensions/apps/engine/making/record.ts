import { notBuilt } from '../not-built.ts'
import type { MakingRecord } from '../types/making.ts'

/** What is kept of an extension’s making, from its folder; empty when it can’t be read. */
export function recordIn(folder: string): MakingRecord {
  return notBuilt('recordIn', folder)
}

/** Reads the record anew, changes it and writes it whole: nothing comes in between. */
export function changeRecord(folder: string, change: (record: MakingRecord) => void): MakingRecord {
  return notBuilt('changeRecord', folder, change)
}
