import { notBuilt } from '../state/not-built.ts'
import type { MadeBy, Making } from '../types/conversion.ts'
import type { DocumentTo } from '../ways/formats.ts'

export type PageSize = 'a4' | 'letter'

export interface DocumentOptions {
  to: DocumentTo
  /** Of a PDF; A4 when absent. */
  page?: PageSize
}

export async function makeDocument(making: Making, options: DocumentOptions): Promise<MadeBy> {
  return notBuilt('makeDocument', making, options)
}
