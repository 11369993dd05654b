import { notBuilt } from '../../state/not-built.ts'
import type { ClipPlan } from '../../types/input.ts'
import type { ModelEntry } from '../types/model.ts'

/** How a clip of that size is brought to what the model takes. */
export function clipPlan(entry: ModelEntry, width: number, height: number): ClipPlan {
  return notBuilt('fitting clips', entry, width, height)
}

/** The plan as an ffmpeg filter. */
export function clipFilter(plan: ClipPlan): string {
  return notBuilt('fitting clips', plan)
}
