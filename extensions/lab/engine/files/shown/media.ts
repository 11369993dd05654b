import type { Stats } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { missing, TessaryError } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { platformWords, sendFile } from '#packages/os'
import { endingOf } from '../../../catalogue/tools.ts'
import { bytesWords } from '../../runs/words.ts'
import { aiffToWav } from './aiff-to-wav.ts'
import { rangeOf } from './byte-range.ts'
import { mediaType } from './media-type.ts'

const MB = 1024 * 1024
const MOST = 4096 * MB
/** An AIFF is read whole, to be converted. */
const MOST_AIFF = 512 * MB

const KEPT_WAVS = 4
const MOST_KEPT = 64 * MB

/** The latest AIFFs as WAVs, by path, time and size. A player asks for one piece after another. */
const wavs = perEngine(() => new Map<string, Promise<Buffer<ArrayBuffer> | undefined>>())

/** Answers a file’s bytes, or the range that is asked. `file` is its full path, `path` that in the Lab. */
export async function mediaResponse(
  file: string,
  path: string,
  range?: string | null,
): Promise<Response> {
  const stats = await stat(file).catch(() => undefined)
  // A pipe would never end.
  if (!stats?.isFile()) throw missing(`There’s no file “${path}”.`)
  const name = basename(path)
  const isAiff = ['.aiff', '.aif'].includes(endingOf(name))
  refuseBig(name, stats.size, isAiff ? MOST_AIFF : MOST)
  const wav = isAiff ? await wavOf(file, stats) : undefined

  const type = wav ? 'audio/wav' : mediaType(name)
  const headers = { 'content-type': type, 'accept-ranges': 'bytes', 'cache-control': 'no-store' }
  const total = wav?.length ?? stats.size
  const part = rangeOf(range, total)
  if (part === 'bad') {
    const contentRange = `bytes */${total}`
    return new Response(null, {
      status: 416,
      headers: { ...headers, 'content-range': contentRange },
    })
  }
  if (!wav) {
    const bytes = part && `bytes=${part.start}-${part.end}`
    return sendFile(file, bytes, { type, cacheControl: 'no-store' })
  }
  const { start, end } = part ?? { start: 0, end: total - 1 }
  return new Response(wav.subarray(start, end + 1), {
    status: part ? 206 : 200,
    headers: {
      ...headers,
      'content-length': String(end - start + 1),
      ...(part ? { 'content-range': `bytes ${start}-${end}/${total}` } : {}),
    },
  })
}

function refuseBig(name: string, size: number, most: number) {
  if (size <= most) return
  const line = `${name} is ${bytesWords(size)}, too big to play here (${bytesWords(most)} at most).`
  const { computer } = platformWords()
  throw new TessaryError(`${line} Open it on your ${computer}.`, { status: 413 })
}

/** An AIFF as a WAV; undefined when it can’t be one. */
function wavOf(file: string, { mtimeMs, size }: Stats): Promise<Buffer<ArrayBuffer> | undefined> {
  const latest = wavs()
  const key = [file, mtimeMs, size].join(':')
  const wav = latest.get(key) ?? convert(file)
  latest.delete(key)
  latest.set(key, wav)
  const [oldest = key] = latest.keys()
  if (latest.size > KEPT_WAVS) latest.delete(oldest)
  const forget = () => {
    if (latest.get(key) === wav) latest.delete(key)
  }
  wav.then((bytes) => {
    if (bytes && bytes.length > MOST_KEPT) forget()
  }, forget)
  return wav
}

const convert = async (file: string) => aiffToWav(await readFile(file))
