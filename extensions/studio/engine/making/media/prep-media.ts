import { isRecord, messageOf } from '#packages/contracts'
import type { PreparedInput } from '../../types/input.ts'
import { acceptOf, frameSlots, limitsOf, rolesFor } from '../models/entry-facts.ts'
import { ONE_PHOTO } from '../prices/run-inputs.ts'
import { nearestAspect } from '../prices/shapes.ts'
import { Unsent } from '../rules/unsent.ts'
import type { TaskId } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'
import { continuesByJob } from './continues-by-job.ts'
import { type FileInput, hasFile, type PrepWork } from './file-input.ts'
import { prepClip } from './prep-clip.ts'
import { prepImage } from './prep-image.ts'
import { prepSound, prepSpeech } from './prep-sound.ts'

/** From where files are numbered in the run’s folder, so that no two share a name. */
const REFERENCE_PHOTOS = 10
const CLIPS_IN_WORDS = 100
const SOUNDS_IN_WORDS = 200

/** Makes attachments into what the model takes. New files go into the folder `work`. */
export async function prepMedia(
  entry: ModelEntry,
  task: TaskId,
  params: RunParams,
  inputs: readonly PreparedInput[],
  options: PrepWork,
): Promise<PreparedMedia> {
  const texts = inputs.flatMap(({ kind, label, text }) =>
    kind === 'text' && text ? { label, text } : [],
  )
  const media: PreparedMedia = { images: [], videos: [], audio: [], sounds: [], texts }
  const files = inputs.filter(hasFile)
  const ofKind = (kind: PreparedInput['kind']) => files.filter((input) => input.kind === kind)
  const heard = [...ofKind('video'), ...ofKind('audio')]

  switch (entry.route) {
    case 'image': {
      const most = ONE_PHOTO.includes(task) ? 1 : (acceptOf(entry, 'image')?.max ?? 0)
      const pad = task === 'expand' ? params.aspect : undefined
      const photos = ofKind('image').slice(0, most)
      media.images = await each(photos, (photo, at) =>
        prepImage(entry, photo, at, { ...options, pad }),
      )
      return media
    }
    case 'video':
      return { ...media, ...(await forVideo(entry, task, params, inputs, options)) }
    case 'stt':
      media.audio = await speechIn(heard, 0, true)
      return media
    case 'chat': {
      if (task === 'transcript') {
        media.audio = await speechIn(heard, SOUNDS_IN_WORDS, false)
        return media
      }
      media.images = await each(ofKind('image'), (photo, at) =>
        prepImage(entry, photo, at, options),
      )
      media.videos = await each(ofKind('video'), (clip, at) =>
        prepClip(entry, clip, CLIPS_IN_WORDS + at, { ...options, inline: true }),
      )
      media.audio = await speechIn(ofKind('audio'), SOUNDS_IN_WORDS, false)
      return media
    }
    case 'speech':
      return media
  }

  async function speechIn(sounds: FileInput[], from: number, split: boolean) {
    const parts = await each(sounds, (sound, at) =>
      prepSpeech(entry, sound, from + at, { ...options, split }),
    )
    return parts.flat()
  }
}

/** What a video model gets; without a role nothing is sent. */
async function forVideo(
  entry: ModelEntry,
  task: TaskId,
  { aspect }: RunParams,
  inputs: readonly PreparedInput[],
  options: PrepWork,
): Promise<Omit<PreparedMedia, 'audio' | 'texts'>> {
  const items = inputs.map(({ kind, role, duration }) => ({
    kind,
    role,
    seconds: duration ?? undefined,
  }))
  const roles = rolesFor(entry, task, items)
  const players = inputs
    .map((input, at): PreparedInput => ({ ...input, role: roles[at] }))
    .filter(hasFile)
  const ofKind = (kind: PreparedInput['kind']) =>
    players.filter((input) => input.kind === kind && input.role)

  const frames = frameSlots(entry).flatMap((slot) =>
    ofKind('image').filter(({ role }) => role === slot),
  )
  const crop = frameShape(entry, aspect, frames[0])
  const references = ofKind('image').filter((photo) => !frames.includes(photo))
  const images = [
    ...(await played(frames, (photo, at) => prepImage(entry, photo, at, { ...options, crop }))),
    ...(await played(references, (photo, at) =>
      prepImage(entry, photo, REFERENCE_PHOTOS + at, options),
    )),
  ]

  const clips = ofKind('video')
  const source = clips.find(({ role }) => role === 'source')
  const isContinued = source && continuesByJob(entry, source)
  const sent = [
    ...(source && !isContinued ? [source] : []),
    ...clips.filter((one) => one !== source),
  ]
  const { trimTo = Infinity } = limitsOf(entry, 'video')
  const videos = await played(sent, (clip, at) =>
    prepClip(entry, clip, at, { ...options, last: clip === source ? trimTo : undefined }),
  )
  const sounds = await played(ofKind('audio'), (sound, at) => prepSound(entry, sound, at, options))

  const [first] = isContinued ? [] : videos
  return {
    images,
    videos,
    sounds,
    ...(isContinued && source.providerJob && { previousJobId: source.providerJob }),
    ...(source && {
      source: {
        path: source.path,
        width: source.width ?? first?.width ?? 0,
        height: source.height ?? first?.height ?? 0,
        duration: source.duration ?? 0,
      },
    }),
  }
}

/** The shape that all frames are cropped to, for a model that would distort them. */
function frameShape(
  { video }: ModelEntry,
  aspect: string | undefined,
  first: FileInput | undefined,
): string | undefined {
  if (video?.shape !== 'crop' || !first) return undefined
  if (aspect && aspect !== 'auto') return aspect
  const { width, height } = first
  return (width && height && nearestAspect(width, height, video.aspects)) || video.defaultAspect
}

/** Each with its role. */
async function played<Prepared>(
  inputs: readonly FileInput[],
  prepare: (input: FileInput, at: number) => Promise<Prepared>,
) {
  return each(inputs, async (input, at) => ({ ...(await prepare(input, at)), role: input.role }))
}

/** One after another: each of them keeps the whole computer busy. */
async function each<Answer>(
  inputs: readonly FileInput[],
  work: (input: FileInput, at: number) => Promise<Answer>,
): Promise<Answer[]> {
  const answers: Answer[] = []
  for (const [at, input] of inputs.entries()) {
    try {
      answers.push(await work(input, at))
    } catch (error) {
      throw isTold(error) ? error : damaged(input, error)
    }
  }
  return answers
}

/** Whether it says by itself what is wrong, as a full disk does. */
function isTold(error: unknown): boolean {
  return (isRecord(error) && 'failure' in error) || /no space left/i.test(messageOf(error))
}

/** What a program says of a broken file would read as if the service had sent it. */
function damaged({ label }: FileInput, cause: unknown): Error {
  return Object.assign(new Unsent(`${label} can’t be read`), { cause })
}
