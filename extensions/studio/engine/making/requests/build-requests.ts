import { RUNWARE_URL } from '#packages/models'
import { promptText } from '../rules/instructions.ts'
import type { TaskId } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'
import type { ProviderCall } from '../types/run.ts'
import { allowedKeys } from './allowed-keys.ts'
import { chatRequests } from './chat-requests.ts'
import { clipSizeProblem } from './clip-size-problem.ts'
import { openRouterVideoProblem, runwareTaskProblem } from './definitions.ts'
import { elevenRequest } from './eleven-request.ts'
import { imageRequests } from './image-requests.ts'
import { RequestError } from './request-error.ts'
import { runwareTask } from './runware-task.ts'
import { videoRequest } from './video-request.ts'

export interface RequestParts {
  params: RunParams
  prompt: string
  media: PreparedMedia
  /** A Runware task isn’t checked against its definition. */
  preview?: boolean
}

/** What is sent for a run, in order. Throws a `RequestError`. */
export function buildRequests(
  entry: ModelEntry,
  task: TaskId,
  parts: RequestParts,
): ProviderCall[] {
  const { params, prompt, media, preview } = parts
  if (entry.via === 'apple') return atLeastOne(onThisMac(params, media))
  if (entry.via === 'elevenlabs') {
    const { voice = "(the account's first voice)" } = params
    return [elevenRequest(entry.eleven?.model ?? 'eleven_v4', prompt.trim(), voice)]
  }
  if (entry.route === 'video') refuse(clipSizeProblem(entry, media))
  if (entry.via === 'runware') {
    const body = runwareTask(entry, task, parts)
    if (!preview) refuse(runwareTaskProblem(entry, body))
    return [{ method: 'POST', path: '', url: RUNWARE_URL, expect: 'json', body }]
  }

  const calls = atLeastOne(openRouterRequests(entry, task, parts))
  const allowed = allowedKeys(entry)
  for (const { body } of calls) {
    const others = Object.keys(body).filter((key) => !allowed.has(key) || body[key] == null)
    if (others.length === 0) continue
    const fields = others.join(', ')
    throw new RequestError(`Refusing to send ${fields} to ${entry.name}: not in its registry entry`)
  }
  return calls
}

function atLeastOne(calls: ProviderCall[]): ProviderCall[] {
  if (calls.length === 0) throw new RequestError('Nothing to send')
  return calls
}

function refuse(problem: string | undefined) {
  if (problem) throw new RequestError(problem)
}

function openRouterRequests(entry: ModelEntry, task: TaskId, parts: RequestParts): ProviderCall[] {
  switch (entry.route) {
    case 'image':
      return imageRequests(entry, task, parts)
    case 'chat':
      return chatRequests(entry, task, parts)
    case 'video': {
      const call = videoRequest(entry, task, parts)
      refuse(openRouterVideoProblem(entry, call.body))
      return [call]
    }
    case 'stt':
      return speechRequests(entry, parts.media)
    case 'speech': {
      const input = promptText(task, parts.prompt)
      const body = { model: entry.id, input, response_format: 'mp3' }
      return [{ method: 'POST', path: '/audio/speech', expect: 'bytes', body }]
    }
  }
}

/** Speech to write down, one request for each part of it. */
function speechRequests({ id }: ModelEntry, { audio }: PreparedMedia): ProviderCall[] {
  return audio.map(({ base64, format, offset }, at) => ({
    method: 'POST',
    path: '/audio/transcriptions',
    expect: 'json',
    body: {
      model: id,
      input_audio: { data: base64, format },
      response_format: 'verbose_json',
      timestamp_granularities: ['segment', 'word'],
    },
    ...(audio.length > 1 && {
      note: `sound part ${at + 1} of ${audio.length} (from ${Math.round(offset)} s)`,
    }),
  }))
}

/** It tells the log what is done here; nothing is sent. */
function onThisMac({ language }: RunParams, { audio }: PreparedMedia): ProviderCall[] {
  return audio.map(({ seconds, offset }) => ({
    method: 'POST',
    path: '',
    url: 'local: speech-apple (on this Mac)',
    expect: 'json',
    body: { language, seconds: Math.round(seconds), from: Math.round(offset) },
  }))
}
