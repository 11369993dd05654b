import { mkdir, stat } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { badInput, type FunctionContext, missing, sizeWords } from '#packages/contracts'
import { readPlainFile } from '#packages/os'
import type { ExportFormat } from '../types/model.ts'
import { writeFormat } from './write-format.ts'

/** In bytes. The page that draws a model holds all of it several times. */
const MOST = 1_000_000_000

/** Any GLB on this computer as a file of another kind, written at `out`. */
export async function exportFile(
  ctx: FunctionContext,
  { file, format, out }: { file: string; format: ExportFormat; out: string },
): Promise<{ file: string; bytes: number; line: string }> {
  const pieces = await Array.fromAsync(readPlainFile(file, MOST)).catch(async () => {
    const { size } = await stat(file).catch(() => ({ size: 0 }))
    if (size > MOST) throw badInput('That GLB is too large: 3D reads up to 1 GB.')
    throw missing('There is no GLB file there.')
  })
  const glb = Buffer.concat(pieces)
  if (glb.length < 12 || glb.toString('latin1', 0, 4) !== 'glTF') {
    throw badInput('That file isn’t a GLB.')
  }
  await mkdir(dirname(out), { recursive: true })
  const bytes = await writeFormat(ctx, { glb }, { format, place: () => out })
  return { file: out, bytes, line: `Wrote ${basename(out)} (${sizeWords(bytes)})` }
}
