import { createHash } from 'node:crypto'
import { stat } from 'node:fs/promises'
import { bgArgs, ffmpeg, run } from '#packages/media'
import { backgroundQos } from '../../queue/policy.ts'
import type { FileInput } from './file-input.ts'

/** Writes a file as the arguments say, however often; answers its size in bytes. */
export async function prepFfmpeg(
  encode: string[],
  out: string,
  signal: AbortSignal | undefined,
): Promise<number> {
  const background = backgroundQos()
  const paced = bgArgs(background)
  const args = ['-y', ...paced.global, ...paced.input, ...encode, ...paced.output, out]
  await run(ffmpeg(...args), { background, signal })
  return (await stat(out)).size
}

/** The same for the same source and settings: what was uploaded once needn’t be again. */
export async function prepIdOf({ ref, path }: FileInput, encode: string[]): Promise<string> {
  const { size, mtimeMs: mtime } = await stat(path)
  const facts = JSON.stringify({ ref, size, mtime, encode })
  return createHash('sha256').update(facts).digest('hex').slice(0, 32)
}
