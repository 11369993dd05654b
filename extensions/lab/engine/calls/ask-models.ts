import { notBuilt } from '../state/not-built.ts'
import type { ModelAnswers, ModelEntry } from '../types/calls.ts'
import type { CountedRun } from '../types/runs.ts'

export interface AskOptions {
  counted: CountedRun
  system?: string
  /** Of one answer; 1,000 when absent. */
  maxTokens?: number
  signal?: AbortSignal
}

/** The models that a run can ask. */
export async function modelsList(): Promise<ModelEntry[]> {
  return notBuilt('modelsList')
}

/** Has a run’s prompts answered, eight at a time. What they cost is the run’s. */
export async function askModels(
  model: string,
  prompts: string[],
  options: AskOptions,
): Promise<ModelAnswers> {
  return notBuilt('askModels', model, prompts, options)
}
