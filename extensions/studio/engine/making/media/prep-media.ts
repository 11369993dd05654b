import { notBuilt } from '../../state/not-built.ts'
import type { PreparedInput } from '../../types/input.ts'
import type { TaskId } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'

/** Makes attachments into what the model takes. New files go into the folder `work`. */
export async function prepMedia(
  entry: ModelEntry,
  task: TaskId,
  params: RunParams,
  inputs: readonly PreparedInput[],
  { work, signal }: { work: string; signal?: AbortSignal },
): Promise<PreparedMedia> {
  return notBuilt('preparing media', entry, task, params, inputs, work, signal)
}
