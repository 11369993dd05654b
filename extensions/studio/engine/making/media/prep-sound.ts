import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { input as fileArgs } from '#packages/media'
import { hasAudio, probeSound } from '../../reading/probe.ts'
import { limitsOf } from '../models/entry-facts.ts'
import { Unsent } from '../rules/unsent.ts'
import type { PreparedSound, SoundPart } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import { type FileInput, type PrepWork, promptNames } from './file-input.ts'
import { isOver, sizeText } from './file-size.ts'
import { prepFfmpeg, prepIdOf } from './prep-ffmpeg.ts'

const SPEECH = { kbps: 64, rate: 16_000, chunkSeconds: 600 }

/** Seconds of a rest that isn’t worth a request of its own, and that services refuse. */
const SHORTEST_PART = 1

/** Seconds under which a file has no sound in it but its head. */
const NO_SOUND = 0.1

/** A sound that a video model follows, as an MP3. */
export async function prepSound(
  entry: ModelEntry,
  input: FileInput,
  number: number,
  { work, signal }: PrepWork,
): Promise<PreparedSound> {
  const { path: source, label, duration } = input
  if (!(await hasAudio(source, { signal }))) throw new Unsent(`${label} has no sound`)
  const mp3 = ['-vn', '-ac', '2', '-ar', '44100', '-c:a', 'libmp3lame', '-b:a', '128k']
  const encode = [...fileArgs(source), ...mp3]
  const path = join(work, `ref-${number}.mp3`)
  const prepId = await prepIdOf(input, encode)
  const bytes = await prepFfmpeg(encode, path, signal)
  const { maxMB = Infinity } = limitsOf(entry, 'audio')
  if (isOver(bytes, maxMB)) {
    throw new Unsent(
      `${label} is ${sizeText(bytes)} as MP3; ${entry.name} takes sounds up to ${maxMB} MB. Trim it first.`,
    )
  }
  const seconds = await soundLength(path, signal)
  return {
    path,
    seconds: seconds ?? duration ?? 0,
    bytes,
    prepId,
    contentType: 'audio/mpeg',
    tokens: promptNames(input),
  }
}

/** Speech to listen to, in parts where the model takes only so much at once. */
export async function prepSpeech(
  { via, prep }: ModelEntry,
  { path: source, label, duration }: FileInput,
  number: number,
  { work, signal, split }: PrepWork & { split: boolean },
): Promise<SoundPart[]> {
  if (!(await hasAudio(source, { signal }))) throw new Unsent(`${label} has no sound to transcribe`)
  const { kbps, rate, chunkSeconds } = prep.audio ?? SPEECH
  const length = duration ?? (await soundLength(source, signal)) ?? 0
  const count = split ? Math.max(1, Math.ceil((length - SHORTEST_PART) / chunkSeconds)) : 1

  const parts: SoundPart[] = []
  for (let at = 0; at < count; at++) {
    const offset = at * chunkSeconds
    const seconds = at === count - 1 ? length - offset : chunkSeconds
    const range = count > 1 ? ['-ss', String(offset), '-t', String(seconds)] : []
    const mp3 = ['-vn', '-ac', '1', '-ar', String(rate), '-c:a', 'libmp3lame', '-b:a', `${kbps}k`]
    const path = join(work, `sound-${number}-${at}.mp3`)
    const bytes = await prepFfmpeg([...range, ...fileArgs(source), ...mp3], path, signal)
    // A film may go on after its sound has ended. Services refuse such a part, and all with it.
    if (bytes * 8 < NO_SOUND * kbps * 1000) continue
    const base64 = via === 'apple' ? '' : await readFile(path, 'base64')
    parts.push({ base64, format: 'mp3', seconds, offset, bytes, path })
  }
  if (parts.length === 0) throw new Unsent(`${label} has no sound to transcribe`)
  return parts
}

/** Undefined when the file doesn’t tell. */
async function soundLength(path: string, signal: AbortSignal | undefined) {
  const facts = await probeSound(path, { signal }).catch(() => undefined)
  return facts?.seconds
}
