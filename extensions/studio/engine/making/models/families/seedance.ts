import type { VideoMode } from '../../types/grid.ts'
import type { ModelEntry, TaskUse } from '../../types/model.ts'
import type { VideoPricing } from '../../types/prices.ts'
import { SEEDANCE_DIMS } from '../seedance-dims.ts'
import { clips, FRAMES, photos, REFERENCE, SOURCE, sounds, words } from './accepts.ts'
import { listedVideo } from './listed.ts'
import { runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS, SEEDANCE_CLIPS } from './prep.ts'
import { FIRST_AND_LAST, FIRST_FRAME, fromScratch, sized, WORDS_ONLY } from './video-modes.ts'

type Family = keyof typeof SEEDANCE_DIMS

const LENGTHS = { minSeconds: 2, maxSeconds: 15, totalSeconds: 15 }
const WITH_A_CLIP: VideoMode['inputs'] = {
  source: [1, 1],
  refImages: [0, 9],
  refClips: [0, 2],
  sounds: [0, 3],
}

const REFERENCES: VideoMode = {
  id: 'refs',
  label: '1–9 reference photos (+ up to 3 clips and 3 sounds)',
  inputs: { refImages: [1, 9], refClips: [0, 3], sounds: [0, 3] },
  prompt: 'required',
}
const CLIPS: VideoMode = {
  id: 'ref-clips',
  label: '1–3 reference clips (+ up to 3 sounds)',
  inputs: { refClips: [1, 3], sounds: [0, 3] },
  prompt: 'required',
}
const SOUNDS: VideoMode = {
  id: 'ref-sounds',
  label: '1–3 sounds',
  inputs: { sounds: [1, 3] },
  prompt: 'required',
}
const EXTEND: VideoMode = {
  id: 'extend',
  label: 'a clip to extend (+ references)',
  tasks: ['extend'],
  inputs: WITH_A_CLIP,
  aspects: 'input',
}
const EDIT: VideoMode = {
  id: 'edit',
  label: 'a clip to edit (+ references)',
  tasks: ['vedit'],
  inputs: WITH_A_CLIP,
  prompt: 'required',
  aspects: 'input',
}

function seedanceModes(family: Family): VideoMode[] {
  const modes = [WORDS_ONLY, FIRST_FRAME, FIRST_AND_LAST, REFERENCES, CLIPS]
  return [...fromScratch(family === '2.5' ? [...modes, SOUNDS] : modes), EXTEND, EDIT]
}

/** The older family needs words with frames there, and the newer one is told that it continues. */
function modesOnRunware(family: Family): VideoMode[] {
  return sized(seedanceModes(family)).map((mode) => {
    if (family === '2.0') return mode.inputs.first ? { ...mode, prompt: 'required' } : mode
    if (mode.id !== 'extend') return mode
    return { ...mode, sourceAs: 'video', extra: { settings: { operation: 'extend' } } }
  })
}

function seedance(
  id: string,
  name: string,
  family: Family,
  tasks: TaskUse[],
  onRunware: { pricing: VideoPricing; researched: Record<string, number> },
): ModelEntry {
  const { durations, resolutions, prices } = listedVideo(id)
  return {
    id,
    name,
    provider: 'ByteDance',
    route: 'video',
    makes: 'video',
    tasks,
    accepts: [
      words(0),
      photos([...FRAMES, ...REFERENCE], 9, { maxMB: 5 }),
      clips([...SOURCE, ...REFERENCE], 3, {
        ...LENGTHS,
        maxMB: 50,
        minPixels: 407_696,
        minRatio: 0.4,
        maxRatio: 2.5,
      }),
      sounds(REFERENCE, 3, { ...LENGTHS, maxMB: 15 }),
    ],
    warnings: ['It often refuses photos of real people'],
    video: {
      modes: seedanceModes(family),
      durations,
      resolutions,
      aspects: ['16:9', '4:3', '1:1', '3:4', '9:16', '21:9'],
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      auto: true,
      sound: 'choice',
      soundDefault: true,
      promptLabels: family === '2.5' ? 'seedance-2.5' : 'seedance',
    },
    prep: { image: FRAME_PHOTOS, video: SEEDANCE_CLIPS },
    ...prices,
    endpointTag: 'seed',
    runwareRoute: {
      runware: runwareSpec(id, {
        dims: SEEDANCE_DIMS[family],
        media: 'references',
        audio: 'settings.audio',
      }),
      modes: modesOnRunware(family),
      ...onRunware,
    },
  }
}

const CLIPS_TOO = { clipSeconds: true }

export const SEEDANCE: readonly ModelEntry[] = [
  seedance(
    'bytedance/seedance-2.5',
    'Seedance 2.5',
    '2.5',
    [
      { task: 'ref', role: 'Photos, clips and sound together', default: true },
      { task: 'anim', role: 'Rich movement, with sound' },
      { task: 'extend', role: 'Goes on with movement and sound', default: true, joins: true },
      { task: 'vedit', role: 'Puts in what your photos show' },
    ],
    runwarePrices(
      'bytedance/seedance-2.5',
      { res: ['720p'], video: false },
      [
        { label: 'Text/Image to Video · 480p', res: ['480p'], video: false, usd: 0.107 },
        { label: 'Text/Image to Video · 1080p', res: ['1080p'], video: false, usd: 0.518 },
        { label: 'Video to Video · 480p', res: ['480p'], video: true, usd: 0.107 },
        { label: 'Video to Video · 720p', res: ['720p'], video: true, usd: 0.2304 },
        { label: 'Video to Video · 1080p', res: ['1080p'], video: true, usd: 0.518 },
      ],
      CLIPS_TOO,
    ),
  ),
  seedance(
    'bytedance/seedance-2.0',
    'Seedance 2.0',
    '2.0',
    [
      { task: 'ref', role: 'Photos, clips and sound together' },
      { task: 'anim', role: 'Rich movement, with sound' },
      { task: 'extend', role: 'Goes on with a clip', joins: true },
      { task: 'vedit', role: 'Re-makes a clip' },
    ],
    runwarePrices(
      'bytedance/seedance-2.0',
      { res: ['720p'] },
      [
        { label: '480p', res: ['480p'], usd: 0.074 },
        { label: '1080p', res: ['1080p'], usd: 0.36 },
      ],
      CLIPS_TOO,
    ),
  ),
  seedance(
    'bytedance/seedance-2.0-mini',
    'Seedance 2.0 Mini',
    '2.0',
    [
      { task: 'ref', role: 'The cheapest with references' },
      { task: 'anim', role: 'Cheap, with sound' },
      { task: 'extend', role: 'The cheapest that continues', joins: true },
      { task: 'vedit', role: 'Cheap re-makes' },
    ],
    runwarePrices(
      'bytedance/seedance-2.0-mini',
      { res: ['720p'], video: false },
      [
        { label: '480p · text/image to video', res: ['480p'], video: false, usd: 0.037 },
        { label: '720p · video to video', res: ['720p'], video: true, usd: 0.081 },
        { label: '480p · video to video', res: ['480p'], video: true, usd: 0.037 },
      ],
      CLIPS_TOO,
    ),
  ),
]
