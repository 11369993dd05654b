import type { GridTask, TaskGroup } from '../types/grid.ts'

/** The tasks, in their groups. */
export const AI_MODES: readonly TaskGroup[] = []

export function taskOf(id: string): GridTask | undefined {
  return AI_MODES.flatMap(({ tasks }) => tasks).find((task) => task.id === id)
}
