import { present } from '#packages/contracts'
import { CAPTION_IN_WORDS, CAPTION_SCHEMA, promptText } from '../rules/instructions.ts'
import type { TaskId } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ChatSpec, ModelEntry } from '../types/model.ts'
import type { ProviderCall } from '../types/run.ts'
import type { RequestParts } from './build-requests.ts'
import { clipPart, picturePart } from './media-parts.ts'
import { RequestError } from './request-error.ts'
import { routing } from './routing.ts'

const RESPONSE_FORMATS: Readonly<Record<NonNullable<ChatSpec['json']>, object>> = {
  schema: {
    type: 'json_schema',
    json_schema: { name: 'caption', strict: true, schema: CAPTION_SCHEMA },
  },
  object: { type: 'json_object' },
}

/** Tokens for a minute of speech, and some to begin with. */
const MINUTE_TOKENS = 450
const FIRST_TOKENS = 100

/** Words about media, and music. */
export function chatRequests(
  entry: ModelEntry,
  task: TaskId,
  { prompt, media }: RequestParts,
): ProviderCall[] {
  const { id, chat = {} } = entry
  const { json, reasoning } = chat
  if (chat.audioOut) {
    const body = {
      model: id,
      messages: [{ role: 'user', content: prompt.trim() }],
      modalities: ['text', 'audio'],
      audio: { format: 'mp3' },
      stream: true,
      provider: routing(entry),
    }
    return [{ ...chatCall(body), expect: 'sse' }]
  }

  const optional = { reasoning, temperature: chat.temperature?.[task] }
  const most = chat.maxTokens?.[task]
  const words = promptText(task, prompt)
  if (task !== 'caption') {
    const body = {
      model: id,
      messages: [{ role: 'user', content: [textPart(words), ...mediaParts(chat, media)] }],
      max_tokens: task === 'transcript' ? speechTokens(media) : (most ?? 1000),
      ...present(optional),
      provider: routing(entry),
    }
    return [chatCall(body)]
  }

  const text = textPart(json === 'object' ? `${words}\n\n${CAPTION_IN_WORDS}` : words)
  return media.images.map(({ dataUrl }, at, { length }) => {
    const body = {
      model: id,
      messages: [{ role: 'user', content: [text, picturePart(dataUrl)] }],
      max_tokens: most ?? 300,
      ...present({ ...optional, response_format: json && RESPONSE_FORMATS[json] }),
      provider: routing(entry),
    }
    return { ...chatCall(body), ...(length > 1 && { note: `photo ${at + 1} of ${length}` }) }
  })
}

function chatCall(body: Record<string, unknown>): ProviderCall {
  return { method: 'POST', path: '/chat/completions', expect: 'json', body }
}

function textPart(text: string) {
  return { type: 'text', text }
}

function mediaParts({ staticVideo }: ChatSpec, { texts, images, videos, audio }: PreparedMedia) {
  return [
    ...texts.map(({ label, text }) => textPart(`${label}:\n${text}`)),
    ...images.map(({ dataUrl }) => picturePart(dataUrl)),
    ...videos.map(({ dataUrl }) => {
      if (!dataUrl) throw new RequestError("The clip wasn't prepared for sending inline")
      return clipPart(dataUrl, staticVideo ? { processing: 'static' } : {})
    }),
    ...audio.map(({ base64, format }) => ({
      type: 'input_audio',
      input_audio: { data: base64, format },
    })),
  ]
}

function speechTokens({ audio }: PreparedMedia): number {
  const seconds = audio.reduce((sum, part) => sum + part.seconds, 0)
  return MINUTE_TOKENS * Math.max(1, Math.ceil(seconds / 60)) + FIRST_TOKENS
}
