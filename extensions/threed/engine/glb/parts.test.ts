import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { GltfJson } from '../types/glb.ts'
import { readAccessor } from './accessors.ts'
import { changeParts } from './change-parts.ts'
import { linearOf } from './colours.ts'
import { withParts } from './parts.ts'
import { partsOf } from './parts-of.ts'
import { partsOfGlb } from './parts-of-glb.ts'
import { readGlb } from './read-glb.ts'
import { writeGlb } from './write-glb.ts'

const glbOf = (json: GltfJson) => writeGlb({ json, bin: new Uint8Array() })
const RED = { pbrMetallicRoughness: { baseColorFactor: [1, 0, 0, 0.5] } }

test('parts have names that say something, each its own', () => {
  const names = [
    'Material.001',
    'Body',
    'mesh_0',
    ' Body ',
    'Material Red',
    undefined,
    'x'.repeat(50),
  ]
  const parts = partsOf({
    materials: names.map((name) => ({ name })),
    meshes: [
      { name: 'Wheel', primitives: [{ attributes: {}, material: 0 }] },
      {
        primitives: [
          { attributes: {}, material: 0 },
          { attributes: {}, material: 5 },
        ],
      },
    ],
    nodes: [
      { name: 'Car', mesh: 0 },
      { name: 'Lamp', mesh: 1 },
    ],
  })
  assert.deepEqual(
    parts.map(({ name }) => name),
    ['Wheel', 'Body', 'Part 3', 'Body 2', 'Material Red', 'Lamp', 'x'.repeat(40)],
  )
})

test('a part reads as people see it', () => {
  const [bare, grey] = partsOf({
    materials: [{}, { pbrMetallicRoughness: { baseColorFactor: [0.5, 0.5, 0.5, 1] } }],
  })
  assert.deepEqual(bare, {
    index: 0,
    name: 'Part 1',
    color: '#ffffff',
    metal: 1,
    rough: 1,
    clearcoat: 0,
    glow: 0,
    textured: false,
  })
  assert.equal(grey?.color, '#bcbcbc')
  assert.deepEqual(linearOf(' 808080 '), [0.2159, 0.2159, 0.2159])
  assert.throws(() => linearOf('#fff'), /not a colour: #fff/)
  assert.deepEqual(partsOfGlb(Buffer.from('no model')), [])
})

const glowing = { ...RED, emissiveFactor: [0.5, 0, 0] }
const coated = { ...RED, extensions: { KHR_materials_clearcoat: { clearcoatFactor: 0.4 } } }
for (const [what, material, change, line, after] of [
  ['the same colour', RED, { color: '#FF0000' }, '', RED],
  [
    'a colour keeps how clear it is',
    RED,
    { color: '#0000ff', metal: 0.333 },
    'Part 1 colour, metal',
    { pbrMetallicRoughness: { baseColorFactor: [0, 0, 1, 0.5], metallicFactor: 0.33 } },
  ],
  ['a glow has the part’s colour', RED, { glow: 0.5 }, 'Part 1 glow', glowing],
  [
    'a glow follows a new colour',
    glowing,
    { color: '#00ff00' },
    'Part 1 colour',
    { pbrMetallicRoughness: { baseColorFactor: [0, 1, 0, 0.5] }, emissiveFactor: [0, 0.5, 0] },
  ],
  ['a clear coat goes', coated, { clearcoat: Number.NaN }, 'Part 1 clear coat', RED],
] as const) {
  test(`changes a part: ${what}`, () => {
    const extensionsUsed = 'extensions' in material ? ['KHR_materials_clearcoat'] : undefined
    const json = { materials: [structuredClone(material)], extensionsUsed } as unknown as GltfJson
    const model = withParts(
      glbOf(json),
      [
        { index: 0, ...change },
        { index: 7, metal: 0 },
      ],
      [],
    )
    assert.equal(model.line, line)
    assert.deepEqual(readGlb(model.glb).json, { materials: [after] })
  })
}

test('a new clear coat is told in the file', async () => {
  const { glb, changed } = await changeParts(glbOf({ materials: [{}] }), [
    { index: 0, clearcoat: 0.4 },
  ])
  const { extensionsUsed, materials } = readGlb(glb).json
  assert.deepEqual(
    { changed, extensionsUsed },
    {
      changed: ['Part 1 clear coat'],
      extensionsUsed: ['KHR_materials_clearcoat'],
    },
  )
  assert.deepEqual(materials?.[0]?.extensions, {
    KHR_materials_clearcoat: { clearcoatFactor: 0.4, clearcoatRoughnessFactor: 0.08 },
  })
})

test('pictures are laid on the surface and counted on', async () => {
  const picture = {
    png: Buffer.from('a picture'),
    positions: Float32Array.of(0, 0, 0, 1, 0, 0, 0, 2, -1),
    normals: new Float32Array(9),
    uvs: Float32Array.of(0, 0, 1, 0, 0, 1),
  }
  const first = await changeParts(glbOf({}), [], [picture])
  const { glb, line } = await changeParts(first.glb, [], [{ ...picture, on: 'the seat' }, picture])
  const document = readGlb(glb)
  const { json, bin } = document
  assert.equal(line, 'a picture placed on the seat; a picture placed on it')
  assert.deepEqual(
    partsOf(json).map(({ name, placed, textured }) => ({ name, placed, textured })),
    [1, 2, 3].map((n) => ({ name: `Picture ${n}`, placed: true, textured: true })),
  )
  assert.deepEqual(json.scenes, [{ nodes: [0, 1, 2] }])
  const { POSITION = -1 } = json.meshes?.[2]?.primitives[0]?.attributes ?? {}
  assert.deepEqual(json.accessors?.[POSITION]?.min, [0, 0, -1])
  assert.deepEqual([...readAccessor(document, POSITION).values], [...picture.positions])
  const { byteOffset = 0, byteLength = 0 } =
    json.bufferViews?.[json.images?.[2]?.bufferView ?? -1] ?? {}
  assert.equal(
    Buffer.from(bin).toString('latin1', byteOffset, byteOffset + byteLength),
    'a picture',
  )
})
