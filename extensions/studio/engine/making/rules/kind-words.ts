import type { MakingKind } from '../types/grid.ts'
import type { MakingService, OutputKind } from '../types/records.ts'

/** What each kind of work makes: "Making pictures with …", "<model> makes videos, not pictures." */
export const KIND_WORDS: Record<MakingKind, string> = {
  image: 'pictures',
  video: 'videos',
  sound: 'sound',
  text: 'words about media',
}

/** One result of a kind. */
export const KIND_NOUNS: Record<MakingKind, string> = {
  image: 'picture',
  video: 'video',
  sound: 'sound',
  text: 'answer',
}

/** Services as runs and the ledger name them. */
export const SERVICE_NAMES: Record<MakingService, string> = {
  openrouter: 'OpenRouter',
  runware: 'Runware',
  elevenlabs: 'ElevenLabs',
  apple: 'this Mac',
}

/** A result’s kind as the window calls it. */
export function kindOfOutput(kind: OutputKind): MakingKind {
  return kind === 'audio' ? 'sound' : kind
}
