import { notBuilt } from '../../state/not-built.ts'
import type { TaskId } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'
import type { ProviderCall } from '../types/run.ts'

export interface RequestParts {
  params: RunParams
  prompt: string
  media: PreparedMedia
  /** A Runware task isn’t checked against its definition. */
  preview?: boolean
}

/** What is sent for a run, in order. Throws a `RequestError`. */
export function buildRequests(
  entry: ModelEntry,
  task: TaskId,
  { params, prompt, media, preview = false }: RequestParts,
): ProviderCall[] {
  return notBuilt('building requests', entry, task, params, prompt, media, preview)
}
