import type { ModeSettings, Slot, SlotCounts, TaskId, VideoMode } from '../types/grid.ts'
import { SLOT_NOUN, SLOTS } from './slots.ts'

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
  return modesFor(modes, task).find(
    (mode) => leavesRoom(mode, counts) && missing(mode, counts) === 0,
  )
}

/** Those that more inputs would lead to, the nearest first. */
export function reachableModes(
  modes: readonly VideoMode[],
  task: TaskId,
  counts: SlotCounts,
): VideoMode[] {
  return modesFor(modes, task)
    .filter((mode) => leavesRoom(mode, counts))
    .toSorted((a, b) => missing(a, counts) - missing(b, counts))
}

/** What is missing, or what the model takes; undefined when a mode fits. */
export function modeProblem(
  name: string,
  modes: readonly VideoMode[],
  task: TaskId,
  counts: SlotCounts,
): string | undefined {
  if (matchMode(modes, task, counts)) return undefined
  const [nearest] = reachableModes(modes, task, counts)
  if (!nearest) {
    const labels = modesFor(modes, task).map(({ label }) => label)
    return `${name} can't take these together. It takes: ${labels.join('; ')}`
  }
  const lacks = SLOTS.flatMap((slot) => {
    const more = spanOf(nearest, slot)[0] - counts[slot]
    const [one, many] = SLOT_NOUN[slot]
    if (more <= 0) return []
    return more === 1 ? one : `${more} more ${many}`
  })
  return `${name} needs ${lacks.join(' and ')} for this (${nearest.label})`
}

/** What a mode leaves to pick at a resolution. `sound`: it is a choice. */
export function modeSettings(
  video: { durations: number[]; resolutions: string[]; aspects: string[]; sound: boolean },
  mode: VideoMode | undefined,
  resolution?: string,
): ModeSettings {
  const resolutions = narrow(video.resolutions, mode?.resolutions)
  const at = resolution !== undefined && resolutions.includes(resolution) ? resolution : ''
  return {
    seconds:
      typeof mode?.seconds === 'string'
        ? mode.seconds
        : narrow(narrow(video.durations, mode?.seconds), mode?.secondsByRes?.[at]),
    resolutions,
    aspects:
      mode?.aspects === 'input'
        ? 'input'
        : narrow(narrow(video.aspects, mode?.aspects), mode?.aspectsByRes?.[at]),
    sound: video.sound && !mode?.noSound,
  }
}

/** What a sentence adds of it: " with a first frame"; nothing for words alone. */
export function withMode(mode: VideoMode | undefined): string {
  return mode && mode.id !== 'text' ? ` with ${mode.label}` : ''
}

/** The least and the most that it takes there. */
export function spanOf({ inputs }: VideoMode, slot: Slot): readonly [least: number, most: number] {
  return inputs[slot] ?? [0, 0]
}

/** Whether no slot is overfull, and all of them together aren’t either. */
function leavesRoom(mode: VideoMode, counts: SlotCounts): boolean {
  const total = SLOTS.reduce((sum, slot) => sum + counts[slot], 0)
  return (
    total <= (mode.total ?? Infinity) &&
    SLOTS.every((slot) => counts[slot] <= spanOf(mode, slot)[1])
  )
}

/** How many inputs it still needs. */
function missing(mode: VideoMode, counts: SlotCounts): number {
  return SLOTS.reduce((sum, slot) => sum + Math.max(0, spanOf(mode, slot)[0] - counts[slot]), 0)
}

function narrow<Value>(all: Value[], to: readonly Value[] | undefined): Value[] {
  return to ? all.filter((value) => to.includes(value)) : all
}
