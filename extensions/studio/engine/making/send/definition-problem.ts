import { buildRequests } from '../requests/build-requests.ts'
import { RequestError } from '../requests/request-error.ts'
import { stubMedia } from '../requests/stub-media.ts'
import type { AttachmentFacts } from '../types/ask.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'
import type { InputRole } from '../types/records.ts'

/** Why the model’s service wouldn’t take it, by what it publishes of its videos. */
export function definitionProblem(
  entry: ModelEntry,
  task: TaskId,
  {
    params,
    prompt,
    facts,
    roles,
  }: {
    params: RunParams
    prompt: string
    facts: readonly AttachmentFacts[]
    roles: readonly (InputRole | undefined)[]
  },
): string | undefined {
  if (!entry.video) return undefined
  try {
    buildRequests(entry, task, { params, prompt, media: stubMedia(facts, roles, { entry }) })
    return undefined
  } catch (error) {
    if (error instanceof RequestError) return error.message
    throw error
  }
}
