import { mkdir, stat, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { badInput, type FunctionContext, missing, sizeWords } from '#packages/contracts'
import { readPlainFile } from '#packages/os'
import type { ExportFormat } from '../types/model.ts'
import { inScratch } from './in-scratch.ts'
import { writeFormat } from './write-format.ts'

/** In bytes. The page that draws a model holds all of it several times. */
const MOST = 1_000_000_000

/** Any GLB on this computer as a file of another kind, written at `out`. */
export async function exportFile(
  ctx: FunctionContext,
  { file, format, out }: { file: string; format: ExportFormat; out: string },
): Promise<{ file: string; bytes: number; line: string }> {
  const start = await startOf(file)
  if (start.length < 12 || start.toString('latin1', 0, 4) !== 'glTF') {
    throw badInput('That file isn’t a GLB.')
  }
  const bytes = await inScratch(async (folder) => {
    const glb = join(folder, 'source.glb')
    await writeFile(glb, readPlainFile(file, MOST))
    await mkdir(dirname(out), { recursive: true })
    return writeFormat(ctx, { glb }, { format, place: () => out })
  })
  return { file: out, bytes, line: `Wrote ${basename(out)} (${sizeWords(bytes)})` }
}

async function startOf(file: string): Promise<Buffer> {
  try {
    for await (const piece of readPlainFile(file, MOST)) return piece
    return Buffer.alloc(0)
  } catch {
    const { size } = await stat(file).catch(() => ({ size: 0 }))
    if (size > MOST) throw badInput('That GLB is too large: 3D reads up to 1 GB.')
    throw missing('There is no GLB file there.')
  }
}
