import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { ExportFormat } from '../types/model.ts'

/** Any GLB on this computer as a file of another kind, written at `out`. */
export async function exportFile(
  ctx: FunctionContext,
  ask: { file: string; format: ExportFormat; out: string },
): Promise<{ file: string; bytes: number; line: string }> {
  return notBuilt('exportFile', ctx, ask)
}
