import { rm } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import type { FunctionContext } from '#packages/contracts'
import { freeName } from '#packages/os'
import type { ExportFormat } from '../types/model.ts'
import { exportFile } from './export-file.ts'

const GLB = /\.glb$/i

/** Any GLB on this computer as a file of another kind beside it, over none that is there. */
export async function exportBeside(
  ctx: FunctionContext,
  { file, format }: { file: string; format: ExportFormat },
): ReturnType<typeof exportFile> {
  if (format === 'glb' && GLB.test(file)) {
    return exportFile(ctx, { file, format, out: ctx.pathFor(file) })
  }
  const place = ctx.pathFor(`${file.replace(GLB, '')}.${format}`)
  const out = freeName(dirname(place), basename(place))
  try {
    return await exportFile(ctx, { file, format, out })
  } catch (error) {
    // It kept the name free.
    await rm(out, { force: true })
    throw error
  }
}
