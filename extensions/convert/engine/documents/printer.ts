import { notBuilt } from '../state/not-built.ts'
import type { Making } from '../types/conversion.ts'

/** Prints an HTML file to the result’s PDF, one page after another for all who ask. */
export async function printed(htmlPath: string, making: Making): Promise<void> {
  return notBuilt('printed', htmlPath, making)
}

/** Ends the Chromes of engines that are no longer there, and logs how many. */
export async function sweepPrinter() {}
