import { mockMode } from '#packages/models'
import { prepMedia } from '../media/prep-media.ts'
import type { ModelEntry } from '../types/model.ts'
import type { MakingRunContext, ProviderResult } from '../types/run.ts'
import { CUT_OFF } from './job-ends.ts'
import { followVideo } from './openrouter/make-video.ts'
import { followOnRunware } from './runware/make-video.ts'

/** Whether its service can be asked about a request that was sent before a restart. */
export function canResume({ via, route }: ModelEntry): boolean {
  return via === 'runware' || (via === undefined && route === 'video')
}

/** Follows a video job of OpenRouter’s that was sent before a restart. */
export async function resumeVideo(ctx: MakingRunContext, job: string): Promise<ProviderResult> {
  if (mockMode()) throw new Error(CUT_OFF)
  const { model, task, params, inputs, work, signal } = ctx
  const prepared = () => prepMedia(model, task.id, params, inputs, { work, signal })
  return followVideo(ctx, { id: job }, { prepared, atOnce: true })
}

/**
 * The same for a task of Runware’s. It may never have come there, unless it had begun: one that Runware
 * forgot since then was charged.
 */
export async function resumeRunware(ctx: MakingRunContext, task: string): Promise<ProviderResult> {
  if (mockMode()) throw new Error(CUT_OFF)
  return followOnRunware(ctx, task, { isTaken: ctx.run.progress > 0 })
}
