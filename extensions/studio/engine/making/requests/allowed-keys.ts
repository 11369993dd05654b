import { frameSlots, takesRole } from '../models/entry-facts.ts'
import type { ModelEntry } from '../types/model.ts'

/** The fields that a request to the model may have: nothing else is sent to it. */
export function allowedKeys(entry: ModelEntry): ReadonlySet<string> {
  const rows = { image, chat, video, stt, speech }[entry.route](entry)
  return new Set(['model', ...rows.flatMap(([fields, isAllowed]) => (isAllowed ? fields : []))])
}

type Row = [fields: string[], isAllowed: unknown]

function image({ image }: ModelEntry): Row[] {
  return [
    [['prompt', 'aspect_ratio', 'input_references', 'provider'], true],
    [['n'], (image?.maxN ?? 1) > 1],
    [['resolution'], image?.resolutions],
    [['quality'], image?.qualities],
    [['background'], image?.transparent],
  ]
}

function chat({ chat }: ModelEntry): Row[] {
  return [
    [['messages', 'provider'], true],
    [chat?.audioOut ? ['modalities', 'audio', 'stream'] : ['max_tokens'], true],
    [['reasoning'], chat?.reasoning],
    [['temperature'], chat?.temperature],
    [['response_format'], chat?.json],
  ]
}

function video(entry: ModelEntry): Row[] {
  const { tool, continuation, sound, upscale, options } = entry.video ?? {}
  return [
    [['prompt'], true],
    [['duration', 'resolution', 'aspect_ratio'], !tool || continuation],
    [['generate_audio'], sound === 'choice'],
    [['frame_images'], frameSlots(entry).length > 0],
    [['input_references'], takesRole(entry, 'reference') || takesRole(entry, 'source')],
    [['previous_job_id'], continuation],
    [['upscale_factor', 'creativity'], upscale],
    [['provider'], options],
  ]
}

function stt(): Row[] {
  return [[['input_audio', 'response_format', 'timestamp_granularities'], true]]
}

function speech(): Row[] {
  return [[['input', 'response_format'], true]]
}
