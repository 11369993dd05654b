import { present } from '#packages/contracts'
import type { TaskId } from '../../types/grid.ts'
import type { ImageSpec } from '../../types/model.ts'
import type { RunParams } from '../../types/prices.ts'
import { clamp } from './numbers.ts'

const USUAL_ASPECTS: Partial<Record<TaskId, string>> = { create: '1:1', expand: '16:9' }

/** The settings of a picture run, as near to the wish as the model comes. */
export function pictureParams(image: ImageSpec, task: TaskId, wish: RunParams): RunParams {
  const { aspects, resolutions, qualities, defaultQuality, transparent } = image
  const { count = 1, scale = 2, resolution, background } = wish
  const isTransparent = transparent && (task === 'cutout' || background === 'transparent')
  return present({
    count: clamp(Math.round(Number(count)) || 1, 1, 4),
    aspect: ifListed(aspects, wish.aspect) ?? USUAL_ASPECTS[task],
    scale: task === 'upscale' ? (scale >= 3 ? 4 : 2) : undefined,
    resolution: ifListed(resolutions, resolution),
    // One setting asks for either: "2K" of some models, "low" of others.
    quality:
      ifListed(qualities, wish.quality) ??
      ifListed(qualities, resolution) ??
      (qualities && defaultQuality),
    background: isTransparent ? ('transparent' as const) : undefined,
  })
}

function ifListed(values: string[] | undefined, wish: string | undefined): string | undefined {
  return wish !== undefined && values?.includes(wish) ? wish : undefined
}
