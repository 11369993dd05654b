import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { ExportFormat, ThreedModel } from '../types/model.ts'

export interface ExportedModel {
  model: ThreedModel
  /** Beside the model. */
  file: string
  bytes: number
  line: string
}

/** The version in use as a file for another tool. */
export async function exportModel(
  ctx: FunctionContext,
  ask: { model: string; format: ExportFormat },
): Promise<ExportedModel> {
  return notBuilt('exportModel', ctx, ask)
}
