import { badInput, messageOf, present } from '#packages/contracts'
import { pictures } from '#packages/media'
import type { LaidShape } from '#packages/parts/src/threed/messages.ts'
import type { PlacedPicture } from '../types/glb.ts'

const SIDE = 1024

/** A picture and the triangles that it covers, as a screen tells them, checked and read. */
export async function laidPicture({
  path,
  on,
  ...shape
}: LaidShape & { path: string }): Promise<PlacedPicture> {
  const positions = floatsIn(shape.positions)
  const normals = floatsIn(shape.normals)
  const uvs = floatsIn(shape.uvs)
  if (normals.length !== positions.length || 3 * uvs.length !== 2 * positions.length) {
    throw noShape()
  }
  return present({ png: await pngOf(path), positions, normals, uvs, on })
}

/** Base64 of little-endian 32-bit floats, as every computer that runs this has them. */
function floatsIn(text: string) {
  const bytes = Uint8Array.from(Buffer.from(text, 'base64'))
  if (bytes.length === 0 || bytes.length % 4 !== 0) throw noShape()
  const floats = new Float32Array(bytes.buffer)
  if (!floats.every(Number.isFinite)) throw noShape()
  return floats
}

function noShape() {
  return badInput('The picture’s shape didn’t come through.')
}

async function pngOf(path: string) {
  const change = { fit: { width: SIDE, height: SIDE }, format: 'png' } as const
  return pictures()
    .bytes(path, change)
    .catch((error) => {
      throw badInput('That picture couldn’t be read.', messageOf(error))
    })
}
