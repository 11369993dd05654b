import type { GlbDocument, GltfPrimitive } from '../types/glb.ts'
import { isTriangles, readAccessor, type Values } from './accessors.ts'
import { damaged } from './damaged.ts'
import { IDENTITY, local, type Matrix, mul } from './matrix.ts'
import { readGlb } from './read-glb.ts'

/** Positions in the scene, three numbers each, and which three of them make a triangle. */
interface Piece {
  points: Float32Array
  corners: Values
}

/** What a whole number stands for where positions are fractions, by component type. */
const WHOLE: Record<number, number> = { 5120: 127, 5121: 255, 5122: 32_767, 5123: 65_535 }

/** Numbers in one model. A small file can name the same shape again and again. */
const MOST = 100_000_000

/** A node without a shape takes as long as so many numbers. */
const NODE = 100

/** A model’s triangles as a binary PLY, where they stand in its scene. */
export function triangleFile(glb: Uint8Array): Buffer {
  const pieces = piecesOf(readGlb(glb))
  const vertices = pieces.reduce((sum, { points }) => sum + points.length / 3, 0)
  const faces = pieces.reduce((sum, { corners }) => sum + Math.floor(corners.length / 3), 0)
  const header = Buffer.from(
    [
      'ply',
      'format binary_little_endian 1.0',
      `element vertex ${vertices}`,
      'property float x',
      'property float y',
      'property float z',
      `element face ${faces}`,
      'property list uchar int vertex_indices',
      'end_header\n',
    ].join('\n'),
  )
  // Memory of its own, which a thread can hand over.
  const file = Buffer.allocUnsafeSlow(header.length + vertices * 12 + faces * 13)
  let end = header.copy(file)
  for (const { points } of pieces) {
    file.set(new Uint8Array(points.buffer), end)
    end += points.byteLength
  }
  let first = 0
  for (const { points, corners } of pieces) {
    for (let corner = 0; corner + 2 < corners.length; corner += 3) {
      end = file.writeUInt8(3, end)
      for (let step = 0; step < 3; step++)
        end = file.writeInt32LE(first + (corners[corner + step] ?? 0), end)
    }
    first += points.length / 3
  }
  return file
}

function piecesOf(document: GlbDocument): Piece[] {
  const { scene = 0, scenes, nodes = [], meshes } = document.json
  const pieces: Piece[] = []
  const above = new Set<number>()
  let size = 0

  const visit = (index: number, parent: Matrix) => {
    const node = nodes[index]
    if (!node) return
    size += NODE
    if (above.has(index) || size > MOST) throw damaged(`node ${index} comes again`)
    above.add(index)
    const world = mul(parent, local(node))
    for (const primitive of meshes?.[node.mesh ?? -1]?.primitives ?? []) {
      const piece = pieceOf(document, primitive, world)
      if (!piece) continue
      size += piece.points.length + piece.corners.length
      pieces.push(piece)
    }
    for (const child of node.children ?? []) visit(child, world)
    above.delete(index)
  }

  for (const root of scenes?.[scene]?.nodes ?? nodes.keys()) visit(root, IDENTITY)
  return pieces
}

function pieceOf(document: GlbDocument, primitive: GltfPrimitive, world: Matrix) {
  const { attributes, indices } = primitive
  if (!isTriangles(primitive) || attributes.POSITION === undefined) return undefined
  const { values, count } = readAccessor(document, attributes.POSITION)
  const accessor = document.json.accessors?.[attributes.POSITION]
  const whole = (accessor?.normalized && WHOLE[accessor.componentType]) || 1
  return {
    points: moved(values, world, whole),
    corners:
      indices === undefined
        ? Uint32Array.from({ length: count }, (_, place) => place)
        : readAccessor(document, indices).values,
  }
}

function moved(values: Values, world: Matrix, whole: number): Float32Array {
  const points = new Float32Array(values.length)
  const [
    a = 0,
    b = 0,
    c = 0,
    ,
    d = 0,
    e = 0,
    f = 0,
    ,
    g = 0,
    h = 0,
    i = 0,
    ,
    x0 = 0,
    y0 = 0,
    z0 = 0,
  ] = world
  for (let place = 0; place < values.length; place += 3) {
    const x = (values[place] ?? 0) / whole
    const y = (values[place + 1] ?? 0) / whole
    const z = (values[place + 2] ?? 0) / whole
    points[place] = a * x + d * y + g * z + x0
    points[place + 1] = b * x + e * y + h * z + y0
    points[place + 2] = c * x + f * y + i * z + z0
  }
  return points
}
