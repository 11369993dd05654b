import { notBuilt } from '../../state/not-built.ts'
import type { ModeSettings, SlotCounts, TaskId, VideoMode } from '../types/grid.ts'

/** Those that serve the task, in order. */
export function modesFor(modes: readonly VideoMode[], task: TaskId): VideoMode[] {
  return modes.filter((mode) => !mode.tasks || mode.tasks.includes(task))
}

/** The first that takes exactly these. */
export function matchMode(
  modes: readonly VideoMode[],
  task: TaskId,
  counts: SlotCounts,
): VideoMode | undefined {
  return notBuilt('video modes', modes, task, counts)
}

/** Those that more inputs would lead to, the nearest first. */
export function reachableModes(
  modes: readonly VideoMode[],
  task: TaskId,
  counts: SlotCounts,
): VideoMode[] {
  return notBuilt('video modes', modes, task, counts)
}

/** What is missing, or what the model takes; undefined when a mode fits. */
export function modeProblem(
  name: string,
  modes: readonly VideoMode[],
  task: TaskId,
  counts: SlotCounts,
): string | undefined {
  return notBuilt('video modes', name, modes, task, counts)
}

/** What a mode leaves to pick at a resolution. `sound`: it is a choice. */
export function modeSettings(
  video: { durations: number[]; resolutions: string[]; aspects: string[]; sound: boolean },
  mode: VideoMode | undefined,
  resolution?: string,
): ModeSettings {
  return notBuilt('video modes', video, mode, resolution)
}
