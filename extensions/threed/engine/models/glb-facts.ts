import { isRecord, parseJson } from '#packages/contracts'
import type { GltfAccessor, GltfJson, GltfPrimitive } from '../types/glb.ts'
import type { GlbFacts } from '../types/model.ts'

const GLTF = 0x46546c67
const JSON_CHUNK = 0x4e4f534a
const TRIANGLES = 4

/** What the JSON of a GLB tells, read without its data; undefined when it is none. */
export function glbFacts(bytes: Uint8Array): GlbFacts | undefined {
  const json = jsonOf(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength))
  if (!json) return undefined
  const { accessors = [], meshes = [] } = json
  const primitives = meshes
    .flatMap((mesh) => mesh.primitives ?? [])
    .filter(({ mode = TRIANGLES }) => mode === TRIANGLES)
  const triangles = primitives.reduce(
    (sum, primitive) => sum + trianglesIn(primitive, accessors),
    0,
  )
  const size = sizeOf(
    primitives.flatMap(({ attributes }) => accessors[attributes?.POSITION ?? -1] ?? []),
  )
  return { triangles, meshes: meshes.length, ...(size && { size }) }
}

function jsonOf(file: Buffer): GltfJson | undefined {
  if (file.length < 20 || file.readUInt32LE(0) !== GLTF || file.readUInt32LE(4) !== 2)
    return undefined
  const end = 20 + file.readUInt32LE(12)
  if (file.readUInt32LE(16) !== JSON_CHUNK || end > file.length) return undefined
  const json = parseJson(file.toString('utf8', 20, end))
  return isRecord(json) ? (json as GltfJson) : undefined
}

function trianglesIn({ indices, attributes }: GltfPrimitive, accessors: GltfAccessor[]) {
  const corners = accessors[indices ?? attributes?.POSITION ?? -1]?.count ?? 0
  return Math.floor(corners / 3)
}

function sizeOf(positions: GltfAccessor[]): GlbFacts['size'] {
  const bounded = positions.filter(({ min, max }) => min && max)
  if (bounded.length === 0) return undefined
  const along = (axis: number) => {
    const least = Math.min(...bounded.map(({ min }) => min?.[axis] ?? 0))
    const most = Math.max(...bounded.map(({ max }) => max?.[axis] ?? 0))
    return Math.round((most - least) * 1000) / 1000
  }
  return [along(0), along(1), along(2)]
}
