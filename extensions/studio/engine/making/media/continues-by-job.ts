import type { PreparedInput } from '../../types/input.ts'
import type { ModelEntry } from '../types/model.ts'

/** Whether the model goes on from the service’s own job, so that the clip isn’t sent. */
export function continuesByJob(
  { id, video }: ModelEntry,
  { providerJob, providerModel }: Pick<PreparedInput, 'providerJob' | 'providerModel'>,
): boolean {
  return Boolean(video?.continuation && providerJob) && providerModel === id
}
