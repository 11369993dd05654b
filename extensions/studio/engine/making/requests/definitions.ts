import { notBuilt } from '../../state/not-built.ts'
import type { ModelEntry } from '../types/model.ts'

/** Keeps the request definition of a model’s page on Runware. */
export async function saveRunwareSchema(slug: string, page: unknown): Promise<void> {
  return notBuilt('request definitions', slug, page)
}

/** Keeps OpenRouter’s list of video models. */
export async function saveOpenRouterVideos(models: readonly unknown[]): Promise<void> {
  return notBuilt('request definitions', models)
}

/** Why Runware wouldn’t take the task. */
export function runwareTaskProblem(
  entry: ModelEntry,
  task: Record<string, unknown>,
): string | undefined {
  return notBuilt('request definitions', entry, task)
}

/** Why OpenRouter wouldn’t take the video request. */
export function openRouterVideoProblem(
  entry: ModelEntry,
  body: Record<string, unknown>,
): string | undefined {
  return notBuilt('request definitions', entry, body)
}
