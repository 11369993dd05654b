import { notBuilt } from '../../state/not-built.ts'
import type { ModelEntry } from '../types/model.ts'
import type { MakingRunContext, ProviderResult } from '../types/run.ts'

/** Whether its service can be asked about a request that was sent before a restart. */
export function canResume({ via, route }: ModelEntry): boolean {
  return via === 'runware' || (via === undefined && route === 'video')
}

/** Follows a video job of OpenRouter’s that was sent before a restart. */
export async function resumeVideo(ctx: MakingRunContext, job: string): Promise<ProviderResult> {
  return notBuilt('services', ctx, job)
}

/** The same for a task of Runware’s; one whose answer got lost may never have come there. */
export async function resumeRunware(ctx: MakingRunContext, task: string): Promise<ProviderResult> {
  return notBuilt('services', ctx, task)
}
