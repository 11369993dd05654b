import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { readAccessor } from './accessors.ts'
import { glbOfObj } from './glb-of-obj.ts'
import { objToGlb } from './obj-to-glb.ts'
import { readGlb } from './read-glb.ts'

const read = () => undefined

function shapeOf(obj: string, mtl?: string) {
  const { glb, triangles, vertices } = glbOfObj({ obj, mtl, read })
  const document = readGlb(glb)
  const primitives = document.json.meshes?.[0]?.primitives ?? []
  const valuesAt = (index = -1) => [...readAccessor(document, index).values]
  const corners = primitives.map(({ indices }) => valuesAt(indices))
  return { json: document.json, primitives, valuesAt, corners, triangles, vertices }
}

test('faces become triangles of vertices that materials share', () => {
  const { json, corners, valuesAt, vertices } = shapeOf(
    `# a comment
v 0 0 0\r
v 1 0 0
v 1 1 0
v 0 1
vt 0.25 0.75
vn 0 0 -1
f 1/1/1 2//1 3 4
usemtl Seat red
f -4/1/1 2//1 -1
v 9 9 9
f 1 2
f -1 -2 -3`,
  )
  assert.deepEqual(corners, [
    [0, 1, 2, 0, 2, 3],
    [0, 1, 3, 4, 3, 2],
  ])
  assert.equal(vertices, 5)
  assert.deepEqual(valuesAt(0).slice(9, 15), [0, 1, 0, 9, 9, 9])
  assert.deepEqual(valuesAt(1).slice(0, 9), [0, 0, -1, 0, 0, -1, 0, 0, 1])
  assert.deepEqual(valuesAt(2).slice(0, 4), [0.25, 0.25, 0, 0])
  assert.deepEqual(json.accessors?.[0]?.max, [9, 9, 9])
  assert.deepEqual(
    json.materials?.map(({ name }) => name),
    ['Surface', 'Seat red'],
  )
})

test('many vertices have wide indices, in small groups too', () => {
  const points = 'v 1 2 3\n'.repeat(70_000)
  const faces = Array.from(
    { length: 23_333 },
    (_, at) => `f ${at * 3 + 1} ${at * 3 + 2} ${at * 3 + 3}`,
  )
  const { json, primitives } = shapeOf(`${points}${faces.join('\n')}\nusemtl a\nf 1 2 3`)
  assert.equal(json.accessors?.[primitives[1]?.indices ?? -1]?.componentType, 5125)
  assert.throws(() => shapeOf('v 1 2 3\nf 1 1'), { message: 'What came back holds no triangles' })
})

test('pictures come from the folder alone, and a colour stands in for one that can’t be read', async (t) => {
  const dir = mkdtempSync(join(tmpdir(), 'threed-obj-'))
  t.after(() => rmSync(dir, { recursive: true }))
  const png = Buffer.from([0x89, 0x50, 1])
  const files = {
    'a.obj': 'v 0 0 0\nv 1 0 0\nv 0 1 0\nvt 0 0\nusemtl a\nf 1/1 2/1 3/1\nusemtl b\nf 1/1 3/1 2/1',
    'a.mtl': `newmtl a\nMap_Kd -s 1 1 1 /elsewhere/wood.png\nnorm bumps.jpg\nmap_Pr link.png
newmtl b\nKd 0.5 0.5 0.5\nmap_Kd wood.tga\nmap_ao wood.png`,
    'wood.png': png,
    'bumps.jpg': Buffer.from([0xff, 0xd8]),
    'wood.tga': Buffer.from('tga'),
  }
  for (const [name, content] of Object.entries(files)) writeFileSync(join(dir, name), content)
  symlinkSync(join(dir, 'wood.png'), join(dir, 'link.png'))
  const model = await objToGlb({ obj: join(dir, 'a.obj'), mtl: join(dir, 'a.mtl'), pictures: dir })
  const { json, bin } = readGlb(model.glb)
  assert.equal(model.triangles, 2)
  const matte = { metallicFactor: 0, roughnessFactor: 0.9 }
  assert.deepEqual(json.materials, [
    {
      name: 'a',
      pbrMetallicRoughness: { baseColorTexture: { index: 0 }, ...matte },
      normalTexture: { index: 1 },
    },
    {
      name: 'b',
      pbrMetallicRoughness: { baseColorFactor: [0.5, 0.5, 0.5, 1], ...matte },
      occlusionTexture: { index: 2 },
    },
  ])
  const { byteOffset = 0, byteLength } =
    json.bufferViews?.[json.images?.[0]?.bufferView ?? -1] ?? {}
  assert.equal(byteLength, 3)
  assert.deepEqual(Buffer.from(bin.subarray(byteOffset, byteOffset + 3)), png)
})
