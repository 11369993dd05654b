import type { GlbDocument, GltfPrimitive } from '../types/glb.ts'
import {
  addAccessor,
  boundsOf,
  emptyValues,
  INDICES,
  readAccessor,
  UNSIGNED_INT,
  UNSIGNED_SHORT,
  VERTICES,
} from './accessors.ts'
import { damaged } from './damaged.ts'
import type { Simplify } from './simplifier.ts'

/** Makes one primitive lighter in place, to about `want` triangles. */
export function fold(
  document: GlbDocument,
  simplify: Simplify,
  primitive: GltfPrimitive,
  want: number,
) {
  const { values, count } = readAccessor(document, primitive.attributes.POSITION ?? -1)
  const positions = values instanceof Float32Array ? values : Float32Array.from(values)
  const corners = cornersOf(document, primitive, count)
  let fewer = simplify(corners, positions, want * 3)
  // Where triangles share no vertices, the first way takes off nothing.
  if (fewer.length > want * 3 * 1.25) fewer = simplify(corners, positions, want * 3, true)
  if (fewer.length === corners.length || fewer.length === 0) return

  const { indices, vertices } = compacted(fewer, count)
  const gather = (attributes: Record<string, number>) =>
    Object.fromEntries(
      Object.entries(attributes).map(([name, index]) => [
        name,
        gathered(document, index, vertices, name === 'POSITION'),
      ]),
    )
  primitive.attributes = gather(primitive.attributes)
  if (primitive.targets) primitive.targets = primitive.targets.map(gather)
  const wide = vertices.length > 65_535
  primitive.indices = addAccessor(
    document,
    {
      componentType: wide ? UNSIGNED_INT : UNSIGNED_SHORT,
      type: 'SCALAR',
      count: indices.length,
    },
    wide ? indices : Uint16Array.from(indices),
    INDICES,
  )
}

/** Whole triangles of vertices that are there: the simplifier breaks on all else. */
function cornersOf(document: GlbDocument, { indices }: GltfPrimitive, vertices: number) {
  const corners =
    indices === undefined
      ? Uint32Array.from({ length: vertices }, (_, place) => place)
      : Uint32Array.from(readAccessor(document, indices).values)
  if (corners.some((corner) => corner >= vertices)) throw damaged('an index past the last vertex')
  return corners.subarray(0, corners.length - (corners.length % 3))
}

/** New numbers for the vertices in use, in the order in which they come, and their old ones. */
function compacted(corners: Uint32Array, count: number) {
  const places = new Int32Array(count).fill(-1)
  const vertices: number[] = []
  const indices = corners.map((corner) => {
    const place = places[corner] ?? -1
    if (place >= 0) return place
    places[corner] = vertices.length
    return vertices.push(corner) - 1
  })
  return { indices, vertices }
}

function gathered(
  document: GlbDocument,
  index: number,
  vertices: number[],
  isPosition: boolean,
): number {
  const { values, size } = readAccessor(document, index)
  const accessor = document.json.accessors?.[index]
  if (!accessor) throw damaged(`no accessor ${index}`)
  const { bufferView: _, byteOffset: __, sparse: ___, min, max, ...rest } = accessor
  const fewer = emptyValues(accessor.componentType, vertices.length * size, `accessor ${index}`)
  vertices.forEach((vertex, place) => {
    for (let part = 0; part < size; part++)
      fewer[place * size + part] = values[vertex * size + part] ?? 0
  })
  const bounds = (isPosition || (min && max)) && boundsOf(fewer, size)
  return addAccessor(document, { ...rest, count: vertices.length, ...bounds }, fewer, VERTICES)
}
