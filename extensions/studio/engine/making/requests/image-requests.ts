import { present } from '#packages/contracts'
import { imageResolution } from '../prices/run-inputs.ts'
import { promptText } from '../rules/instructions.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { ProviderCall } from '../types/run.ts'
import type { RequestParts } from './build-requests.ts'
import { picturePart } from './media-parts.ts'
import { routing } from './routing.ts'

/** As many requests as the model needs for all pictures. */
export function imageRequests(
  entry: ModelEntry,
  task: TaskId,
  { params, prompt, media }: RequestParts,
): ProviderCall[] {
  const { count = 1, aspect, quality, background } = params
  const { maxN = 1, shapeInWords } = entry.image ?? {}
  const words = promptText(task, prompt)
  const photos = media.images.map(({ dataUrl }) => picturePart(dataUrl))
  const requests = Math.ceil(count / maxN)

  return Array.from({ length: requests }, (_, at) => {
    const n = Math.min(maxN, count - at * maxN)
    const body = present({
      model: entry.id,
      prompt:
        shapeInWords && aspect ? `${words}\n\nMake the image ${aspect} (width:height).` : words,
      n: n > 1 ? n : undefined,
      resolution: imageResolution(entry, task, params),
      aspect_ratio: shapeInWords ? undefined : aspect,
      quality,
      background,
      input_references: photos.length > 0 ? photos : undefined,
      provider: routing(entry),
    })
    return {
      method: 'POST',
      path: '/images',
      expect: 'json',
      body,
      ...(requests > 1 && { note: `image ${at + 1} of ${requests}` }),
    }
  })
}
