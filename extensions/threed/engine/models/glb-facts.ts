import { isRecord, parseJson } from '#packages/contracts'
import { isTriangles, trianglesOf } from '../glb/accessors.ts'
import { GLTF, JSON_CHUNK } from '../glb/container.ts'
import type { GltfAccessor, GltfJson } from '../types/glb.ts'
import type { GlbFacts } from '../types/model.ts'

/** What the JSON of a GLB tells, read without its data; undefined when it is none. */
export function glbFacts(bytes: Uint8Array): GlbFacts | undefined {
  const json = jsonOf(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength))
  try {
    return json && factsIn(json)
  } catch {
    // JSON, but no glTF.
    return undefined
  }
}

function jsonOf(file: Buffer): GltfJson | undefined {
  if (file.length < 20 || file.readUInt32LE(0) !== GLTF || file.readUInt32LE(4) !== 2)
    return undefined
  const end = 20 + file.readUInt32LE(12)
  if (file.readUInt32LE(16) !== JSON_CHUNK || end > file.length) return undefined
  const json = parseJson(file.toString('utf8', 20, end))
  return isRecord(json) ? (json as GltfJson) : undefined
}

function factsIn(json: GltfJson): GlbFacts {
  const { accessors = [], meshes = [] } = json
  const primitives = meshes.flatMap((mesh) => mesh.primitives ?? []).filter(isTriangles)
  const triangles = primitives.reduce((sum, primitive) => sum + trianglesOf(json, primitive), 0)
  const positions = primitives.flatMap(
    ({ attributes }) => accessors[attributes.POSITION ?? -1] ?? [],
  )
  const size = sizeOf(positions)
  return { triangles, meshes: meshes.length, ...(size && { size }) }
}

function sizeOf(positions: GltfAccessor[]): GlbFacts['size'] {
  const bounded = positions.filter(({ min, max }) => min && max)
  if (bounded.length === 0) return undefined
  const along = (axis: number) => {
    // Models may have more pieces than a function takes arguments.
    const least = bounded.reduce((end, { min }) => Math.min(end, min?.[axis] ?? 0), Infinity)
    const most = bounded.reduce((end, { max }) => Math.max(end, max?.[axis] ?? 0), -Infinity)
    return Math.round((most - least) * 1000) / 1000
  }
  return [along(0), along(1), along(2)]
}
