import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { GltfJson } from '../types/glb.ts'
import { addAccessor, FLOAT } from './accessors.ts'
import { plyOf } from './ply-of.ts'
import { repack } from './repack.ts'
import { writeGlb } from './write-glb.ts'

/** One triangle for every node that has mesh 0, and a strip beside it. */
function glbWith(json: GltfJson) {
  const document = { json, bin: new Uint8Array() }
  const points = Float32Array.of(0, 0, 0, 1, 0, 0, 0, 2, 0)
  const POSITION = addAccessor(document, { componentType: FLOAT, type: 'VEC3', count: 3 }, points)
  json.meshes = [
    { primitives: [{ attributes: { POSITION } }, { attributes: { POSITION }, mode: 5 }] },
  ]
  return writeGlb(repack(document))
}

test('a PLY has the triangles where they stand in the scene', async () => {
  const half = Math.SQRT1_2
  const ply = await plyOf(
    glbWith({
      nodes: [
        { translation: [1, 0, 0], children: [1, 9] },
        // A quarter turn about z, twice as large.
        { mesh: 0, rotation: [0, 0, half, half], scale: [2, 2, 2] },
        { mesh: 0 },
      ],
      scenes: [{ nodes: [0, 2] }],
    }),
  )
  const body = ply.subarray(ply.indexOf('end_header\n') + 11)
  assert.match(ply.toString('latin1'), /^ply\n[\s\S]*element vertex 6\n[\s\S]*element face 2\n/)
  assert.equal(body.length, 6 * 12 + 2 * 13)
  const points = Array.from({ length: 9 }, (_, place) => Math.round(body.readFloatLE(place * 4)))
  assert.equal(points.join(), '1,0,0,1,2,0,-3,0,0')
  const second = 6 * 12 + 13
  assert.equal(body[second], 3)
  assert.deepEqual(
    [1, 5, 9].map((at) => body.readInt32LE(second + at)),
    [3, 4, 5],
  )
})

test('nodes in a circle are damage, told with its status from the thread', async () => {
  const glb = glbWith({ nodes: [{ mesh: 0, children: [1] }, { children: [0] }] })
  await assert.rejects(plyOf(glb), { line: 'That model’s file is damaged.', status: 409 })
})
