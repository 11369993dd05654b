import { notBuilt } from '../../state/not-built.ts'
import type { ProviderCall } from '../types/run.ts'

/** What ElevenLabs is sent to read a text out; `voice` is its id of one. */
export function elevenRequest(model: string, text: string, voice: string): ProviderCall {
  return notBuilt('reading out', model, text, voice)
}
