import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { GlbDocument, GltfAccessor } from '../types/glb.ts'
import { addAccessor, addView, FLOAT, readAccessor, VERTICES } from './accessors.ts'
import { readGlb } from './read-glb.ts'
import { repack } from './repack.ts'
import { writeGlb } from './write-glb.ts'

const BYTE = 5121
const bytes = (more: Partial<GltfAccessor>): GltfAccessor => ({
  componentType: BYTE,
  type: 'VEC2',
  count: 3,
  ...more,
})
const bin = Uint8Array.from({ length: 16 }, (_, place) => place)

for (const [what, accessor, view, values] of [
  ['a stride of 0', bytes({ bufferView: 0 }), { byteStride: 0 }, [2, 3, 4, 5, 6, 7]],
  ['interleaved', bytes({ bufferView: 0, byteOffset: 1 }), { byteStride: 4 }, [3, 4, 7, 8, 11, 12]],
  ['past the end', bytes({ bufferView: 0, byteOffset: 11 }), {}, [13, 14, 15, 0, 0, 0]],
  [
    'sparse values alone',
    bytes({
      sparse: {
        count: 1,
        indices: { bufferView: 0, componentType: BYTE },
        values: { bufferView: 0, byteOffset: 6 },
      },
    }),
    {},
    [0, 0, 0, 0, 8, 9],
  ],
] as const) {
  test(`reads values: ${what}`, () => {
    const bufferViews = [{ buffer: 0, byteOffset: 2, byteLength: 14, ...view }]
    const read = readAccessor({ json: { accessors: [accessor], bufferViews }, bin }, 0)
    assert.deepEqual([...read.values], values)
  })
}

test('a count that no memory holds is damage, not a reason to try', () => {
  const json = { accessors: [bytes({ count: 3e9 }), bytes({ count: -1 })] }
  for (const index of [0, 1])
    assert.throws(() => readAccessor({ json, bin }, index), { message: /damaged/, status: 409 })
})

test('only what is used stays, under its new numbers, with the bytes of changes', () => {
  const document: GlbDocument = {
    bin,
    json: {
      accessors: [
        bytes({ bufferView: 0 }),
        bytes({ bufferView: 1 }),
        bytes({ bufferView: 2, name: 'bind' }),
      ],
      bufferViews: [
        { buffer: 0, byteLength: 6 },
        { buffer: 0, byteOffset: 6, byteLength: 5, name: 'colours' },
        {
          buffer: 0,
          byteOffset: 11,
          byteLength: 5,
          extensions: { EXT_meshopt_compression: { buffer: 0, byteOffset: 2 } },
        },
      ],
      extensionsUsed: ['KHR_draco_mesh_compression', 'EXT_meshopt_compression'],
      meshes: [
        {
          primitives: [
            {
              attributes: { COLOR_0: 1 },
              extensions: { KHR_draco_mesh_compression: { bufferView: 0 } },
            },
          ],
        },
      ],
      skins: [{ inverseBindMatrices: 2, joints: [0] }],
      images: [],
    },
  }
  const { json } = document
  const position = { componentType: FLOAT, type: 'VEC3', count: 1 }
  const attributes = json.meshes?.[0]?.primitives[0]?.attributes ?? {}
  attributes.POSITION = addAccessor(document, position, Float32Array.of(1, 2, 3), VERTICES)
  json.images?.push({ bufferView: addView(document, Uint8Array.of(7)) })

  const back = readGlb(writeGlb(repack(document)))
  assert.deepEqual(back.json.meshes, [
    { primitives: [{ attributes: { COLOR_0: 0, POSITION: 2 }, extensions: {} }] },
  ])
  assert.equal(back.json.extensionsUsed, undefined)
  assert.equal(back.json.skins?.[0]?.inverseBindMatrices, 1)
  assert.deepEqual(back.json.images, [{ bufferView: 2 }])
  assert.deepEqual(back.json.bufferViews, [
    { buffer: 0, byteOffset: 0, byteLength: 5, name: 'colours' },
    { buffer: 0, byteOffset: 8, byteLength: 5, extensions: {} },
    { buffer: 0, byteOffset: 16, byteLength: 1 },
    { buffer: 0, byteOffset: 20, byteLength: 12, target: VERTICES },
  ])
  assert.deepEqual([...readAccessor(back, 0).values], [6, 7, 8, 9, 10, 0])
  assert.deepEqual([...readAccessor(back, 2).values], [1, 2, 3])
  assert.ok(!JSON.stringify(back.json).includes('__'))
})

test('vertices of odd sizes begin at multiples of 4', () => {
  const document: GlbDocument = { json: {}, bin: new Uint8Array() }
  const color = { componentType: BYTE, type: 'VEC3', count: 2 }
  const COLOR_0 = addAccessor(document, color, Uint8Array.of(1, 2, 3, 4, 5, 6), VERTICES)
  document.json.meshes = [{ primitives: [{ attributes: { COLOR_0 } }] }]
  const packed = repack(document)
  assert.equal(packed.json.bufferViews?.[0]?.byteStride, 4)
  assert.deepEqual([...readAccessor(packed, 0).values], [1, 2, 3, 4, 5, 6])
})
