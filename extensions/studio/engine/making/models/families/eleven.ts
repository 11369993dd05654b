import type { ModelEntry } from '../../types/model.ts'
import { words } from './accepts.ts'

/** Voices, on the person’s own plan. */
export const ELEVEN: readonly ModelEntry[] = [
  {
    id: 'elevenlabs/eleven-v3',
    name: 'Eleven v3',
    provider: 'ElevenLabs',
    via: 'elevenlabs',
    route: 'speech',
    makes: 'audio',
    tasks: [{ task: 'read', role: 'With feeling, in many voices', default: true }],
    accepts: [words(1, 5000)],
    warnings: [],
    eleven: { model: 'eleven_v3' },
    prep: {},
    pricing: { rule: 'plan' },
  },
]
