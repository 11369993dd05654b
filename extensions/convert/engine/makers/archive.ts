import { notBuilt } from '../state/not-built.ts'
import type { MadeBy, Making } from '../types/conversion.ts'
import type { ArchiveTo } from '../ways/formats.ts'

export interface ArchiveOptions {
  to: ArchiveTo
  /** All sources go into one archive; else its one source is repacked or unpacked. */
  together: boolean
}

export async function makeArchive(making: Making, options: ArchiveOptions): Promise<MadeBy> {
  return notBuilt('makeArchive', making, options)
}
