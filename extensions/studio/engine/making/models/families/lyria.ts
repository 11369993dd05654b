import type { ModelEntry } from '../../types/model.ts'
import { words } from './accepts.ts'
import { describedPrice } from './listed.ts'
import { pinned } from './pinned.ts'

const ID = 'google/lyria-3-pro-preview'
const PRICE = String.raw`\$ ?(\d+(?:\.\d+)?|\.\d+) per (?:clip|song)\b`

/** Music, with singing if it is asked for. */
export const LYRIA: readonly ModelEntry[] = [
  {
    id: ID,
    name: 'Lyria 3 Pro',
    provider: 'Google',
    route: 'chat',
    makes: 'audio',
    tasks: [
      { task: 'song', role: 'Whole songs, with singing if you want it', default: true },
      { task: 'clip', role: 'Music for a clip', default: true },
    ],
    accepts: [words(1)],
    warnings: [],
    chat: { audioOut: true },
    prep: {},
    pricing: { rule: 'flat-per-clip', pattern: PRICE },
    researched: describedPrice(ID, PRICE),
    ...pinned('google-ai-studio'),
  },
]
