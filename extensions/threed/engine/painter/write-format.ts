import { createReadStream } from 'node:fs'
import { stat, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { type FunctionContext, sizeWords, TessaryError } from '#packages/contracts'
import { placeWhole } from '#packages/media'
import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { threed } from '../models/threed.ts'
import type { ExportFormat } from '../types/model.ts'
import { inScratch } from './in-scratch.ts'
import { inStep } from './in-step.ts'
import { mustPainter } from './painter.ts'
import { takeFile } from './take-file.ts'
import { withPage } from './with-page.ts'

/**
 * Writes a GLB, as it is at this moment, as a file of the format, over what is there; gives its bytes. `place` is asked once it is
 * whole: the folder that it is for may be renamed meanwhile.
 */
export async function writeFormat(
  ctx: FunctionContext,
  model: { glb: string; lights?: ModelLights },
  { format, place }: { format: ExportFormat; place: () => string },
): Promise<number> {
  const words = format.toUpperCase()
  const signal = threed().e.runs.signalOf(ctx.run.id)
  return inStep(ctx, `Writing ${words}`, (step) =>
    inScratch(async (folder) => {
      const draft = join(folder, 'model')
      if (format === 'glb') {
        const source = join(folder, 'source')
        takeFile(model.glb, source)
        await writeFile(draft, createReadStream(source))
      } else {
        const painter = mustPainter()
        await withPage(model, (page) => painter.convert(page, format, draft, { signal }))
      }
      const { size } = await stat(draft)
      if (size === 0) throw new TessaryError(`Nothing came out as ${words}.`)
      const out = place()
      await placeWhole(draft, out)
      step.done(`Wrote ${basename(out)} · ${sizeWords(size)}`)
      return size
    }),
  )
}
