import type { ModelEntry, TaskUse, VideoSpec } from '../../types/model.ts'
import { FIRST, photos, words } from './accepts.ts'
import { listedVideo } from './listed.ts'
import { runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels } from './shapes.ts'
import { FIRST_FRAME, sized, WORDS_ONLY } from './video-modes.ts'

const MODES = [WORDS_ONLY, FIRST_FRAME]
const ASPECTS = ['16:9', '9:16', '1:1', '4:3', '3:4']

function hailuo(
  id: string,
  name: string,
  use: TaskUse,
  sound: VideoSpec['sound'],
  onRunware: ReturnType<typeof runwarePrices>,
): ModelEntry {
  const { durations, resolutions, prices } = listedVideo(id)
  return {
    id,
    name,
    provider: 'MiniMax',
    route: 'video',
    makes: 'video',
    tasks: [use],
    accepts: [words(0), photos(FIRST, 1)],
    warnings: [],
    video: {
      modes: MODES,
      durations,
      resolutions,
      aspects: ASPECTS,
      defaultSeconds: 6,
      defaultResolution: '768p',
      defaultAspect: '16:9',
      sound,
    },
    prep: { image: FRAME_PHOTOS },
    ...prices,
    endpointTag: 'minimax',
    runwareRoute: {
      runware: runwareSpec(id, { dims: pixels(resolutions, ASPECTS) }),
      modes: sized(MODES),
      ...onRunware,
    },
  }
}

export const HAILUO: readonly ModelEntry[] = [
  hailuo(
    'minimax/hailuo-3',
    'Hailuo 3',
    { task: 'anim', role: 'Sharp 2K at a low price' },
    'always',
    runwarePrices('minimax/hailuo-3', { res: ['768p'] }, [
      { label: '1080p', res: ['1080p'], usd: 0.13 },
      { label: '2K', res: ['2K'], usd: 0.2 },
    ]),
  ),
  hailuo(
    'minimax/hailuo-3-max',
    'Hailuo 3 Max',
    { task: 'anim', role: 'Fast, without sound' },
    'never',
    runwarePrices('minimax/hailuo-3-max', { res: ['768p'] }),
  ),
]
