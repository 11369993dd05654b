import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pictures } from '#packages/media'
import { limitsOf } from '../models/entry-facts.ts'
import { fitImage, ratioOf } from '../prices/shapes.ts'
import { Unsent } from '../rules/unsent.ts'
import type { PreparedImage } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import { type FileInput, type PrepWork, promptNames } from './file-input.ts'
import { isOver } from './file-size.ts'

interface ImageWork extends PrepWork {
  /** A shape that it is cut to, or laid on grey in: "16:9". */
  crop?: string
  pad?: string
}

const JPEG = { format: 'jpeg', quality: 88, onto: '#ffffff' } as const

/** A photo as a JPEG within the model’s limits. */
export async function prepImage(
  entry: ModelEntry,
  input: FileInput,
  number: number,
  { work, signal, crop, pad }: ImageWork,
): Promise<PreparedImage> {
  const { name, prep } = entry
  const { maxEdge = 2048, minEdge = 0, aspectRange } = prep.image ?? {}
  const { maxMB = 4 } = limitsOf(entry, 'image')
  const whole = await pictures().facts(input.path, signal)
  const part = cropped(whole.width, whole.height, crop)
  const canvas = padded(part.width, part.height, pad)
  const [width, height] = fitImage(canvas.width, canvas.height, maxEdge)

  if (Math.min(width, height) < minEdge) {
    throw new Unsent(
      `${input.label} is too small for ${name} (at least ${minEdge} px on the short side)`,
    )
  }
  const [lowest, highest] = aspectRange ?? [0, Infinity]
  if (width / height < lowest || width / height > highest) {
    throw new Unsent(
      `${input.label} is too narrow or too wide for ${name} (shape between ${lowest}:1 and ${highest}:1)`,
    )
  }

  const out = join(work, `send-${number}.jpg`)
  const share = Math.min(1, maxEdge / Math.max(canvas.width, canvas.height))
  const photo = { width: Math.round(part.width * share), height: Math.round(part.height * share) }
  const change = { crop: part.fractions, fit: photo, onto: JPEG.onto }
  const size = pad
    ? await pictures().write(
        onGrey(
          await pictures().bytes(input.path, { ...change, format: 'jpeg', quality: 90 }, signal),
          photo,
          { width, height },
        ),
        out,
        { ...JPEG, fit: { width, height } },
        signal,
      )
    : await pictures().write(input.path, out, { ...JPEG, ...change }, signal)

  const jpeg = await readFile(out)
  if (isOver(jpeg.length, maxMB)) {
    throw new Unsent(`${input.label} is still over ${maxMB} MB after compressing`)
  }
  return {
    dataUrl: dataUrlOf(jpeg),
    ...size,
    bytes: jpeg.length,
    tokens: promptNames(input),
  }
}

function dataUrlOf(jpeg: Uint8Array): string {
  return `data:image/jpeg;base64,${Buffer.from(jpeg).toString('base64')}`
}

/** The middle of a photo in another shape. */
function cropped(width: number, height: number, aspect: string | undefined) {
  if (!aspect) return { width, height }
  const target = ratioOf(aspect)
  const isWide = width / height > target
  const [cutWidth, cutHeight] = isWide
    ? [Math.round(height * target), height]
    : [width, Math.round(width / target)]
  const fractions = {
    x: Math.floor((width - cutWidth) / 2) / width,
    y: Math.floor((height - cutHeight) / 2) / height,
    w: cutWidth / width,
    h: cutHeight / height,
  }
  return { width: cutWidth, height: cutHeight, fractions }
}

function padded(width: number, height: number, aspect: string | undefined) {
  if (!aspect) return { width, height }
  const target = ratioOf(aspect)
  return width / height > target
    ? { width, height: Math.round(width / target) }
    : { width: Math.round(height * target), height }
}

/** A drawing of the photo in the middle of a grey canvas, for a model to fill. */
function onGrey(
  jpeg: Uint8Array,
  photo: { width: number; height: number },
  { width, height }: { width: number; height: number },
): Uint8Array {
  const x = Math.floor((width - photo.width) / 2)
  const y = Math.floor((height - photo.height) / 2)
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
      <rect width="100%" height="100%" fill="#808080"/>
      <image x="${x}" y="${y}" width="${photo.width}" height="${photo.height}" href="${dataUrlOf(jpeg)}"/>
    </svg>`,
  )
}
