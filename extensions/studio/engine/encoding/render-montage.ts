import { notBuilt } from '../state/not-built.ts'
import type { MediaWork } from '../types/job.ts'
import type { MontagePart } from '../types/media.ts'
import type { MontageFit } from '../types/montage.ts'

export async function renderMontage(
  parts: MontagePart[],
  size: { width: number; height: number },
  fit: MontageFit,
  out: string,
  work: MediaWork = {},
): Promise<void> {
  return notBuilt('renderMontage', parts, size, fit, out, work)
}
