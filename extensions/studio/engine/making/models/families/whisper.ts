import type { ModelEntry } from '../../types/model.ts'
import { sounds } from './accepts.ts'
import { endpointPrices } from './listed.ts'
import { SPEECH } from './prep.ts'

// https://platform.openai.com/docs/guides/speech-to-text#supported-languages
const LANGUAGES =
  'af ar az be bg bs ca cs cy da de el en es et fa fi fr gl he hi hr hu hy id is it ja kk kn ko lt lv mi mk mr ms ne nl no pl pt ro ru sk sl sr sv sw ta th tl tr uk ur vi zh'

export const WHISPER: readonly ModelEntry[] = [
  {
    id: 'openai/whisper-1',
    name: 'Whisper',
    provider: 'OpenAI',
    route: 'stt',
    makes: 'text',
    tasks: [{ task: 'transcript', role: 'Writes down speech in many languages', default: true }],
    accepts: [sounds([], 4)],
    warnings: [],
    stt: { languages: LANGUAGES.split(' '), defaultLanguage: 'en' },
    prep: { audio: SPEECH },
    pricing: { rule: 'stt-duration' },
    researched: endpointPrices('openai/whisper-1'),
    endpointTag: 'openai',
  },
]
