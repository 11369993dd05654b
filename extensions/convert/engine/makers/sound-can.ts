import { perEngine } from '#packages/engine'
import { run } from '#packages/media'
import type { SoundTo } from '../ways/formats.ts'
import { hasFfmpeg, mediaTool } from '../ways/media-tool.ts'

const MOST_MS = 20_000

/** The encoders of each sound, the best first, with what they are told. */
const SOUND_ARGS: Record<SoundTo, Record<string, string[]>> = {
  mp3: { libmp3lame: ['-q:a', '2'], mp3_mf: ['-b:a', '192k'] },
  m4a: { aac_at: ['-b:a', '192k'], aac: ['-b:a', '192k'] },
  wav: { pcm_s16le: [] },
  flac: { flac: [] },
  ogg: { libvorbis: ['-q:a', '6'], libopus: ['-b:a', '160k'] },
}

/** What each ffmpeg can write. */
const encoders = perEngine(() => new Map<string, Promise<Set<string>>>())

/** Whether this computer’s ffmpeg writes that sound. One that is still to be fetched does. */
export async function soundCan(to: SoundTo): Promise<boolean> {
  const program = mediaTool('ffmpeg')
  return program ? (await soundArgs(program, to)) !== undefined : hasFfmpeg()
}

/** ffmpeg’s arguments for a sound; undefined when it can’t write it. */
export async function soundArgs(program: string, to: SoundTo): Promise<string[] | undefined> {
  const names = await encodersOf(program)
  const best = Object.entries(SOUND_ARGS[to]).find(([encoder]) => names.has(encoder))
  return best && ['-c:a', best[0], ...best[1]]
}

/** Read once for each program. */
function encodersOf(program: string): Promise<Set<string>> {
  const names = encoders().get(program) ?? readEncoders(program)
  encoders().set(program, names)
  return names
}

async function readEncoders(program: string) {
  const names = new Set<string>()
  const onStdoutLine = (line: string) => {
    const name = /^\s*[VAS][.A-Z]{5}\s+(\S+)/.exec(line)?.[1]
    if (name) names.add(name)
  }
  const options = { timeoutMs: MOST_MS, onStdoutLine }
  await run([program, '-hide_banner', '-encoders'], options).catch(() => {})
  return names
}
