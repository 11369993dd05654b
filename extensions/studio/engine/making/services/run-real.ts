import { prepMedia } from '../media/prep-media.ts'
import { uploadClip } from '../media/uploads.ts'
import { buildRequests } from '../requests/build-requests.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { MakingRunContext, ProviderCall, ProviderResult } from '../types/run.ts'
import { readAloud } from './elevenlabs/read-aloud.ts'
import { notConnected } from './openrouter/ai-error.ts'
import { makeMusic } from './openrouter/make-music.ts'
import { makePictures } from './openrouter/make-pictures.ts'
import { makeSpeech } from './openrouter/make-speech.ts'
import { makeVideo } from './openrouter/make-video.ts'
import { spendAllowed } from './openrouter/send-paid.ts'
import { writeDown } from './openrouter/write-down.ts'
import { writeWords } from './openrouter/write-words.ts'
import { makeOnRunware, runwareNotConnected, runwareSpendAllowed } from './runware/make-video.ts'

/** Runs a request on its service. What it throws may carry a `failure`. */
export async function runReal(ctx: MakingRunContext): Promise<ProviderResult> {
  const { run, task, params, model, inputs, work, signal } = ctx
  if (model.via === 'elevenlabs') return readAloud(ctx)
  if (model.via === 'apple') {
    throw new Error(
      "Apple Speech needs macOS 26 and Apple's developer tools (xcode-select --install)",
    )
  }
  if (model.via === 'runware' && !runwareSpendAllowed()) throw runwareNotConnected()
  if (!model.via && !spendAllowed()) throw notConnected('spend_blocked')

  const media = await prepMedia(model, task.id, params, inputs, { work, signal })
  if (model.route === 'video') await upload(ctx, media)
  const calls = buildRequests(model, task.id, { params, prompt: run.prompt, media })
  const [first] = calls
  if (!first) throw new Error('Nothing to send')
  if (model.via === 'runware') return makeOnRunware(ctx, first)

  ctx.willPay(calls.length)
  return throughOpenRouter(ctx, [first, ...calls.slice(1)], media)
}

function throughOpenRouter(
  ctx: MakingRunContext,
  calls: [ProviderCall, ...ProviderCall[]],
  media: PreparedMedia,
): Promise<ProviderResult> {
  const { route, chat } = ctx.model
  switch (route) {
    case 'image':
      return makePictures(ctx, calls)
    case 'video':
      return makeVideo(ctx, calls[0], media)
    case 'stt':
      return writeDown(ctx, calls, media.audio)
    case 'speech':
      return makeSpeech(ctx, calls[0])
    case 'chat':
      return chat?.audioOut ? makeMusic(ctx, calls[0]) : writeWords(ctx, calls)
  }
}

/** Video models fetch clips and sounds by a link. */
async function upload({ run, signal }: MakingRunContext, { videos, sounds }: PreparedMedia) {
  for (const clip of videos) clip.url = await uploadClip(run, clip, { kind: 'video', signal })
  for (const sound of sounds) sound.url = await uploadClip(run, sound, { kind: 'audio', signal })
  signal.throwIfAborted()
}
