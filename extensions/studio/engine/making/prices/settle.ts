import { notBuilt } from '../../state/not-built.ts'
import type { GridTask, ModeSettings, VideoMode } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'

/** What a run’s inputs say about its settings. */
export interface SettledBy {
  /** The input that shapes the run. */
  source?: { kind: 'image' | 'video'; width: number; height: number; duration: number }
  mode?: VideoMode
  /** Seconds of the input whose length the mode follows. */
  follows?: number
  /** The first photo or clip with a known size. */
  look?: { width: number; height: number }
}

/** The settings that the model can make, and a sentence for each that had to change. */
export function settle(
  task: GridTask,
  entry: ModelEntry,
  wish: RunParams,
  { source, mode, follows, look }: SettledBy = {},
): { params: RunParams; changed: string[] } {
  return notBuilt('settling', task, entry, wish, source, mode, follows, look)
}

/** What a video model leaves to pick in a mode. */
export function settingsIn(
  entry: ModelEntry,
  mode: VideoMode | undefined,
  resolution?: string,
): ModeSettings {
  return notBuilt('settling', entry, mode, resolution)
}
