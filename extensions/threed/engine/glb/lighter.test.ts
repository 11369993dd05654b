import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { GlbDocument, GltfPrimitive } from '../types/glb.ts'
import { addAccessor, FLOAT, readAccessor, trianglesOf, UNSIGNED_INT } from './accessors.ts'
import { lighter } from './lighter.ts'
import { secondsFor, targetOf } from './lighter-targets.ts'
import { readGlb } from './read-glb.ts'
import { repack } from './repack.ts'
import { writeGlb } from './write-glb.ts'

for (const [target, triangles, fewer] of [
  ['half', 1500, 1000],
  ['half', 800, 800],
  ['quarter', 10_001, 2500],
  ['50k', 120_000, 50_000],
  ['50k', 40_000, 40_000],
] as const) {
  test(`${target} of ${triangles}`, () => assert.equal(targetOf(target, triangles), fewer))
}

test('the time grows with the model', () =>
  assert.deepEqual([0, 200_000, 1_000_001].map(secondsFor), [1, 2, 3]))

/** A hilly sheet of side × side squares; each vertex has its place as its colour. */
function sheet(document: GlbDocument, side: number, shared = true): GltfPrimitive {
  const at = (x: number, y: number) => y * (side + 1) + x
  const corners = Array.from({ length: side * side }, (_, square) => {
    const [x, y] = [square % side, Math.floor(square / side)]
    const [a, b, c, d] = [at(x, y), at(x + 1, y), at(x, y + 1), at(x + 1, y + 1)]
    return [a, b, c, b, d, c]
  }).flat()
  const vertices = shared ? Array.from({ length: (side + 1) ** 2 }, (_, place) => place) : corners
  const points = vertices.flatMap((place) => {
    const [x, y] = [place % (side + 1), Math.floor(place / (side + 1))]
    return [x, y, Math.sin(x / 9) * Math.cos(y / 7)]
  })
  const count = vertices.length
  const values = (type: string, numbers: number[]) =>
    addAccessor(document, { componentType: FLOAT, type, count }, Float32Array.from(numbers))
  const attributes = {
    POSITION: values('VEC3', points),
    _PLACE: values(
      'VEC2',
      points.filter((_, at) => at % 3 < 2),
    ),
  }
  if (!shared) return { attributes }
  const index = { componentType: UNSIGNED_INT, type: 'SCALAR', count: corners.length }
  return { attributes, indices: addAccessor(document, index, Uint32Array.from(corners)) }
}

function glbOf(primitivesOf: (document: GlbDocument) => GltfPrimitive[]) {
  const document: GlbDocument = { json: {}, bin: new Uint8Array() }
  document.json.meshes = [{ primitives: primitivesOf(document) }]
  return writeGlb(repack(document))
}

test('a lighter model keeps what its vertices have, and no old data', async () => {
  const glb = glbOf((all) => [sheet(all, 60), sheet(all, 40, false), sheet(all, 1)])
  const model = await lighter(glb, 5201)
  assert.equal(model.before, 7200 + 3200 + 2)
  assert.ok(Math.abs(model.after - 5201) < 300, `${model.after} triangles`)
  assert.ok(model.glb.length < glb.length * 0.7, `${model.glb.length} of ${glb.length} bytes`)
  const document = readGlb(model.glb)
  const [first, second, small] = document.json.meshes?.[0]?.primitives ?? []
  assert.ok(first && second && small)
  assert.equal(trianglesOf(document.json, small), 2)
  for (const { attributes, indices = -1 } of [first, second]) {
    const { values: points, count } = readAccessor(document, attributes.POSITION ?? -1)
    const { values: places } = readAccessor(document, attributes._PLACE ?? -1)
    assert.deepEqual(
      [...places],
      [...points].filter((_, at) => at % 3 < 2),
    )
    assert.equal(Math.max(...readAccessor(document, indices).values), count - 1)
    assert.equal(document.json.accessors?.[attributes.POSITION ?? -1]?.max?.length, 3)
  }
})

const ofTriangles = (change: (primitive: GltfPrimitive, all: GlbDocument) => void) =>
  glbOf((all) => {
    const primitive = sheet(all, 30)
    change(primitive, all)
    return [primitive]
  })
for (const [what, glb, target, line] of [
  ['enough already', ofTriangles(() => {}), 1800, 'It has 1,800 triangles already.'],
  [
    'strips alone',
    ofTriangles((primitive) => Object.assign(primitive, { mode: 5 })),
    9,
    'This model has no triangles to make fewer.',
  ],
  [
    'an index past the last vertex',
    ofTriangles((primitive, { json }) => {
      const position = json.accessors?.[primitive.attributes.POSITION ?? -1]
      if (position) position.count = 900
    }),
    9,
    'That model’s file is damaged.',
  ],
  [
    'millions of triangles in a small file',
    ofTriangles((primitive, { json }) => {
      delete primitive.indices
      const position = json.accessors?.[primitive.attributes.POSITION ?? -1]
      if (position) position.count = 30_000_000
    }),
    9,
    'That model’s file is damaged.',
  ],
] as const) {
  test(`refuses ${what}`, () => assert.rejects(lighter(glb, target), { line, status: 409 }))
}
