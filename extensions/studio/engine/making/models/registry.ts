import type { ModelEntry } from '../types/model.ts'
import type { MakingService } from '../types/records.ts'
import { ALEPH } from './families/aleph.ts'
import { ELEVEN } from './families/eleven.ts'
import { FLUX_PICTURES } from './families/flux-pictures.ts'
import { FLUX_VIDEOS } from './families/flux-video.ts'
import { GEMINI_CHAT } from './families/gemini-chat.ts'
import { GEMINI_PICTURES } from './families/gemini-pictures.ts'
import { GPT_IMAGE } from './families/gpt-image.ts'
import { GROK_VIDEOS } from './families/grok.ts'
import { HAILUO } from './families/hailuo.ts'
import { HEYGEN } from './families/heygen.ts'
import { KLING } from './families/kling.ts'
import { KLING_AVATARS } from './families/kling-avatar.ts'
import { KLING_OMNI } from './families/kling-omni.ts'
import { LTX } from './families/ltx.ts'
import { LUMA } from './families/luma.ts'
import { LYRIA } from './families/lyria.ts'
import { OTHER_PICTURES } from './families/other-pictures.ts'
import { PIXVERSE } from './families/pixverse.ts'
import { SEEDANCE } from './families/seedance.ts'
import { VEO_VIDEOS } from './families/veo.ts'
import { VIDU } from './families/vidu.ts'
import { WAN } from './families/wan.ts'
import { WHISPER } from './families/whisper.ts'

/** All that Studio can make with, in the order in which it is offered. */
export const REGISTRY: readonly ModelEntry[] = [
  ...FLUX_PICTURES,
  ...GPT_IMAGE,
  ...GEMINI_PICTURES,
  ...OTHER_PICTURES,

  ...VEO_VIDEOS,
  ...SEEDANCE,
  ...KLING,
  ...KLING_OMNI,
  ...KLING_AVATARS,
  ...HAILUO,
  ...GROK_VIDEOS,
  ...FLUX_VIDEOS,
  ...ALEPH,
  ...LUMA,
  ...LTX,
  ...WAN,
  ...HEYGEN,
  ...VIDU,
  ...PIXVERSE,

  ...LYRIA,
  ...ELEVEN,
  ...GEMINI_CHAT,
  ...WHISPER,
]

const BY_ID: ReadonlyMap<string, ModelEntry> = new Map(REGISTRY.map((entry) => [entry.id, entry]))

export function entryOf(id: string): ModelEntry | undefined {
  return BY_ID.get(id)
}

/** The entry as it runs on that service. */
export function entryOn(id: string, via: MakingService): ModelEntry | undefined {
  const entry = entryOf(id)
  return (via === 'runware' && entry && onRunware(entry)) || entry
}

const runwareForms = new WeakMap<ModelEntry, ModelEntry>()

/** How a model of OpenRouter’s runs on Runware: the same record each time; undefined for others. */
export function onRunware(entry: ModelEntry): ModelEntry | undefined {
  const { runwareRoute, video } = entry
  if (!runwareRoute || !video) return undefined
  const { modes, knownSkus, ...route } = runwareRoute
  const form = runwareForms.get(entry) ?? {
    ...entry,
    ...route,
    knownSkus,
    via: 'runware',
    routing: undefined,
    runwareRoute: undefined,
    endpointTag: 'runware',
    priceKey: `${entry.id}@runware`,
    video: { ...video, modes },
  }
  runwareForms.set(entry, form)
  return form
}

/** What OpenRouter and the library call it. */
export function upstreamId({ upstream, id }: ModelEntry): string {
  return upstream ?? id
}
