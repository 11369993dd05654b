import { rename, rm, stat, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { type FunctionContext, sizeWords, TessaryError } from '#packages/contracts'
import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { Ids } from '#packages/store'
import { threed } from '../models/threed.ts'
import type { ExportFormat } from '../types/model.ts'
import { inStep } from './in-step.ts'
import { mustPainter } from './painter.ts'
import { withPage } from './with-page.ts'

/** Writes a GLB as a file of the format, over what is at `out`, once it is whole. Gives its bytes. */
export async function writeFormat(
  ctx: FunctionContext,
  model: { glb: Uint8Array; lights?: ModelLights },
  { format, out }: { format: ExportFormat; out: string },
): Promise<number> {
  const words = format.toUpperCase()
  const signal = threed().e.runs.signalOf(ctx.run.id)
  return inStep(ctx, `Writing ${words}`, async (step) => {
    const draft = join(dirname(out), `.part-${Ids.hex(4)}`)
    try {
      if (format === 'glb') await writeFile(draft, model.glb)
      else {
        const painter = mustPainter()
        await withPage(model, (page) => painter.convert(page, format, draft, { signal }))
      }
      const { size } = await stat(draft)
      if (size === 0) throw new TessaryError(`Nothing came out as ${words}.`)
      await rename(draft, out)
      step.done(`Wrote ${basename(out)} · ${sizeWords(size)}`)
      return size
    } finally {
      await rm(draft, { force: true })
    }
  })
}
