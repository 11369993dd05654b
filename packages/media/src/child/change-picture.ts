import type { Sharp } from 'sharp'
import type { PictureChange } from '../types.ts'
import { type OpenPicture, openPicture } from './open-picture.ts'

/** Dots an inch at which a drawing has its own size. */
const PLAIN_DENSITY = 72
const MOST_DENSITY = 100_000
/** Pixels up to which a drawing’s long side grows: beyond, some formats take gigabytes of memory. */
const MOST_ENLARGED = 8192

export async function changePicture(source: string, out: string, change: PictureChange) {
  const { rotate = 0, flip = false, fit, dpi, onto } = change
  const opened = await openedFor(source, change)
  let { picture } = opened
  // It flips first, whatever the order here: then the same comes of a turn the other way.
  if (rotate) picture = picture.rotate(flip ? 360 - rotate : rotate)
  if (flip) picture = picture.flop()
  if (change.crop) picture = picture.extract(partOf(opened, change))
  if (fit) {
    // A drawing’s own size is a whole number of pixels, which may be one off.
    const grows = opened.isDrawing && !dpi
    picture = picture.resize({ ...fit, fit: 'inside', withoutEnlargement: !grows })
  }
  if (onto) picture = picture.flatten({ background: onto })
  // The frames of a moving picture lie one below the other.
  const { width, height, pageHeight } = await formatted(picture, change).toFile(out)
  return { width, height: pageHeight ?? height }
}

/** A drawing is drawn as large as it will be shown, not drawn small and then enlarged. */
async function openedFor(source: string, change: PictureChange): Promise<OpenPicture> {
  const { page, fit, dpi, moving } = change
  const opened = await openPicture(source, { page, moving })
  if (!opened.isDrawing) return opened
  if (dpi) {
    const most = MOST_ENLARGED / Math.max(opened.width, opened.height)
    return openPicture(source, { density: Math.min(dpi, PLAIN_DENSITY * Math.max(1, most)) })
  }
  if (!fit) return opened
  const { width, height } = partOf(opened, change)
  const scale = Math.min(fit.width / width, fit.height / height)
  const density = Math.min(MOST_DENSITY, Math.max(1, PLAIN_DENSITY * scale))
  return openPicture(source, { density })
}

/** What stays of the picture, in pixels. What is only flipped is cut before that. */
function partOf(opened: OpenPicture, { rotate = 0, flip, crop }: PictureChange) {
  const isOnItsSide = rotate % 180 !== 0
  const across = isOnItsSide ? opened.height : opened.width
  const down = isOnItsSide ? opened.width : opened.height
  const { x, y, w, h } = crop ?? { x: 0, y: 0, w: 1, h: 1 }
  const from = Math.min(across - 1, Math.round(x * across))
  const top = Math.min(down - 1, Math.round(y * down))
  const width = Math.max(1, Math.min(across - from, Math.round(w * across)))
  const height = Math.max(1, Math.min(down - top, Math.round(h * down)))
  return { left: flip && !rotate ? across - from - width : from, top, width, height }
}

function formatted(picture: Sharp, { format, quality, small }: PictureChange): Sharp {
  switch (format) {
    case 'jpeg':
      return picture.jpeg({ quality, mozjpeg: small })
    case 'webp':
      return picture.webp({ quality })
    case 'avif':
      // A photo takes 2 seconds, not 28, and is 3 % larger.
      return picture.avif({ quality, effort: 2 })
    case 'tiff':
      return picture.tiff({ compression: 'lzw' })
    case 'gif':
      return picture.gif()
    default:
      // With a quality it would get by with few colours.
      return picture.png()
  }
}
