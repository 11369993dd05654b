import { join } from 'node:path'
import { pictures } from '#packages/media'
import { Ids } from '#packages/store'
import type { MakingRunContext, ProviderOutput } from '../../types/run.ts'
import { drawing } from './drawing.ts'
import { isSized, scaled, shapeFor, sizeByLongSide } from './sizes.ts'
import { takeTime } from './take-time.ts'

const LONG_SIDE = 1024
const MOST_UPSCALED = 2048

export async function mockPictures(ctx: MakingRunContext): Promise<ProviderOutput[]> {
  const { run, task, params, work, signal } = ctx
  const source = ctx.inputs.find(({ kind, path }) => kind === 'image' && path)
  const [width, height] = pictureSize(ctx, source)
  await takeTime(ctx, 1000 + 2000 * Ids.chance())

  const photo = source?.path
    ? await pictures().bytes(
        source.path,
        { fit: { width: MOST_UPSCALED, height: MOST_UPSCALED }, format: 'jpeg', quality: 88 },
        signal,
      )
    : undefined
  const cutout = task.id === 'cutout'
  const outputs: ProviderOutput[] = []
  for (let n = 1; n <= (params.count ?? 1); n++) {
    const file = join(work, `mock-${n}.${cutout ? 'png' : 'jpg'}`)
    const svg = drawing({ seed: `${run.id}:${n}:${run.prompt}`, width, height, photo, cutout })
    const format = cutout ? 'png' : 'jpeg'
    await pictures().write(Buffer.from(svg), file, { format, quality: 88 }, signal)
    outputs.push({ kind: 'image', file })
  }
  return outputs
}

/** As a model would have it: the asked shape, or the photo’s own when nobody asked for one. */
function pictureSize(
  { task, params }: MakingRunContext,
  source: MakingRunContext['inputs'][number] | undefined,
) {
  if (params.aspect || !isSized(source)) {
    return sizeByLongSide(shapeFor(params, [source]) ?? '1:1', LONG_SIDE)
  }
  const longer = Math.max(source.width, source.height)
  const long =
    task.id === 'upscale' ? Math.min(MOST_UPSCALED, longer * (params.scale ?? 2)) : LONG_SIDE
  return scaled(source, long / longer)
}
