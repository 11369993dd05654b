import { present } from '#packages/contracts'
import { studio } from '../../state/studio.ts'
import { frameSlots } from '../models/entry-facts.ts'
import { logoOf } from '../models/logo-of.ts'
import { runsOn } from '../models/offered.ts'
import { upstreamId } from '../models/registry.ts'
import { payeeOf } from '../records/payee-of.ts'
import type { ComposerModel, ComposerVideo } from '../types/catalogue.ts'
import type { ModelEntry } from '../types/model.ts'
import type { MakingService } from '../types/records.ts'

const WAYS = ['openrouter', 'runware'] as const

/** A model as the composer knows it. */
export function composerModel(entry: ModelEntry): ComposerModel {
  const { id, name, provider, accepts, makes, pricing, runwareRoute, stt } = entry
  const { via = 'openrouter' } = entry
  return present({
    id,
    name,
    provider,
    logo: logoOf(entry),
    tasks: entry.tasks.map(({ task }) => task),
    accepts,
    makes,
    free: pricing.rule === 'local',
    via,
    routes: runwareRoute ? WAYS.filter((way) => runsOn(entry, way)) : [via],
    ours: studio().e.models.library.get(upstreamId(entry))?.pick ? (true as const) : undefined,
    runsOn: runsOnOf(via),
    languages: stt?.languages,
    defaultLanguage: stt?.defaultLanguage,
    video: composerVideo(entry),
  })
}

function runsOnOf(via: MakingService): ComposerModel['runsOn'] {
  return { id: via, name: via === 'apple' ? 'This Mac' : payeeOf(via) }
}

function composerVideo(entry: ModelEntry): ComposerVideo | null {
  const { video, runware } = entry
  if (!video) return null
  const { durations, resolutions, sound, modes } = video
  return present({
    durations,
    resolutions,
    aspectRatios: aspectsOf(video),
    audio: sound === 'choice',
    frameImages: frameSlots(entry),
    soundAlways: sound === 'always' ? (true as const) : undefined,
    modes: modes.map(({ size: _size, extra: _extra, sourceAs: _sourceAs, ...mode }) => mode),
    keyframes:
      runware?.refs === 'keyframes'
        ? present({
            fps: runware.fps,
            maxFrame: runware.maxFrame,
            frameStep: runware.frameStep,
          })
        : undefined,
    defaults: present({
      seconds: video.defaultSeconds,
      resolution: video.defaultResolution,
      aspect: video.defaultAspect,
      audio: video.soundDefault,
    }),
  })
}

function aspectsOf({ continuation, auto, aspects }: NonNullable<ModelEntry['video']>): string[] {
  // A clip that goes on keeps its shape.
  if (continuation) return []
  return auto ? ['auto', ...aspects] : aspects
}
