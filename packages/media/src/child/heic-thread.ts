import { parentPort } from 'node:worker_threads'
import libheif, { type HeifImage } from 'libheif-js/wasm-bundle.js'
import type { Pixels } from './types.ts'

/** It lets go of a photo’s memory as it reads the next one. */
const decoder = new libheif.HeifDecoder()

parentPort?.on('message', (file: Uint8Array) => void answer(file))

async function answer(file: Uint8Array) {
  const pixels = await pixelsOf(file)
  parentPort?.postMessage(pixels, pixels ? [pixels.rgb.buffer] : [])
}

async function pixelsOf(file: Uint8Array): Promise<Pixels | undefined> {
  const images = decoder.decode(file)
  try {
    const image = images.find((one) => one.is_primary()) ?? images[0]
    return image && (await drawn(image))
  } finally {
    for (const image of images) image.free()
  }
}

async function drawn(image: HeifImage): Promise<Pixels | undefined> {
  const [width, height] = [image.get_width(), image.get_height()]
  const data = new Uint8ClampedArray(width * height * 4)
  const isWhole = await new Promise((tell) => image.display({ data, width, height }, tell))
  return isWhole ? { width, height, rgb: withoutAlpha(data) } : undefined
}

/** A camera’s photo hides nothing, and a quarter less is handed on. */
function withoutAlpha(rgba: Uint8ClampedArray) {
  const rgb = new Uint8Array((rgba.length / 4) * 3)
  for (let from = 0, to = 0; from < rgba.length; from += 4) {
    rgb[to++] = rgba[from] ?? 0
    rgb[to++] = rgba[from + 1] ?? 0
    rgb[to++] = rgba[from + 2] ?? 0
  }
  return rgb
}
