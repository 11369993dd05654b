import { modeSettings } from '../../rules/modes.ts'
import type { ModeSettings, VideoMode } from '../../types/grid.ts'
import type { ModelEntry } from '../../types/model.ts'

/** What a video model leaves to pick in a mode. */
export function settingsIn(
  { video }: ModelEntry,
  mode: VideoMode | undefined,
  resolution?: string,
): ModeSettings {
  const { durations = [], resolutions = [], aspects = [], sound } = video ?? {}
  return modeSettings(
    { durations, resolutions, aspects, sound: sound === 'choice' },
    mode,
    resolution,
  )
}
