import type { ModelEntry, TaskUse } from '../../types/model.ts'
import { clips, photos, REFERENCE, sounds, words } from './accepts.ts'
import { endpointPrices } from './listed.ts'
import { pinned } from './pinned.ts'
import { SEEN_PHOTOS, SPEECH } from './prep.ts'

const GEMINI = {
  provider: 'Google',
  route: 'chat',
  makes: 'text',
  accepts: [words(0), photos(REFERENCE, 16), clips(REFERENCE, 4, { maxMB: 20, maxSeconds: 600 })],
  warnings: [],
  // Its thinking counts as part of the answer.
  chat: {
    maxTokens: { caption: 1000, vdesc: 2000, ask: 4000 },
    reasoning: { effort: 'low' },
    json: 'schema',
  },
  prep: { image: SEEN_PHOTOS, video: { maxHeight: 360, audio: 'mono' }, audio: SPEECH },
  ...pinned('google-ai-studio'),
} satisfies Partial<ModelEntry>

const LOOKS: TaskUse[] = [
  { task: 'caption', role: 'Short and to the point' },
  { task: 'vdesc', role: 'Sees and hears the whole clip' },
  { task: 'ask', role: 'Photos, clips and sound together' },
]

/** They write about media. */
export const GEMINI_CHAT: readonly ModelEntry[] = [
  {
    ...GEMINI,
    id: 'google/gemini-4-argon',
    name: 'Gemini 4 Argon',
    tasks: LOOKS.map((use) => ({ ...use, default: true })),
    accepts: [...GEMINI.accepts, sounds(REFERENCE, 4, { totalSeconds: 600 })],
    // Its listing has no price of sound by itself.
    pricing: { rule: 'chat-tokens', media: 'estimate' },
    researched: endpointPrices('google/gemini-4-argon'),
  },
  {
    ...GEMINI,
    id: 'google/gemini-3.1-flash-lite',
    name: 'Gemini 3.1 Flash Lite',
    tasks: [...LOOKS, { task: 'transcript', role: 'Cheap, in any language' }],
    accepts: [...GEMINI.accepts, sounds(REFERENCE, 4, { totalSeconds: 3600 })],
    pricing: { rule: 'chat-tokens', media: 'gemini-3' },
    researched: {
      'ep.prompt': 0.00000025,
      'ep.completion': 0.0000015,
      'ep.image': 0.00000025,
      'ep.audio': 0.0000005,
      'ep.discount': 0,
    },
  },
]
