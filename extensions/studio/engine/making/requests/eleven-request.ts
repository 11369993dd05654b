import { ADDRESSES } from '#packages/models'
import type { ProviderCall } from '../types/run.ts'

/** What ElevenLabs is sent to read a text out; `voice` is its id of one. */
export function elevenRequest(model: string, text: string, voice: string): ProviderCall {
  const path = `/v1/text-to-speech/${encodeURIComponent(voice)}`
  return {
    method: 'POST',
    path: '',
    url: `${ADDRESSES.elevenlabs}${path}?output_format=mp3_44100_128`,
    expect: 'bytes',
    body: { text, model_id: model },
  }
}
