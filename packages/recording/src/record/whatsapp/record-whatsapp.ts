import type { LoadWhatsapp } from '#packages/contracts'
import { notBuilt } from '../../not-built.ts'
import type { Mask, WhatsappRequest } from '../../types/index.ts'

export interface RecordWhatsappOptions {
  mask?: Mask
  /** The recording’s stopwatch. */
  ms(): number
  keep(request: WhatsappRequest, answer: { value: unknown } | { error: Error }, since: number): void
}

/** The real library, which tells what the mask lets in alone, and sends nothing. */
export function recordWhatsApp(real: LoadWhatsapp, options: RecordWhatsappOptions): LoadWhatsapp {
  return notBuilt('recordWhatsApp', real, options)
}
