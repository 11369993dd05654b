import { TessaryError } from '#packages/contracts'
import type { GltfJson, LighterModel } from '../types/glb.ts'
import { trianglesOf } from './accessors.ts'
import { damaged } from './damaged.ts'
import { fold } from './fold.ts'
import { readGlb } from './read-glb.ts'
import { repack } from './repack.ts'
import { simplifier } from './simplifier.ts'
import { writeGlb } from './write-glb.ts'

/** A primitive of fewer triangles isn’t worth it. */
const LEAST = 8
/** A small file can name the same shape again and again. */
const MOST = 33_000_000

/** The same model with about `target` triangles, each primitive with its share. */
export async function fewerTriangles(glb: Uint8Array, target: number): Promise<LighterModel> {
  const document = readGlb(glb)
  const { json } = document
  const before = allTriangles(json)
  if (before === 0)
    throw new TessaryError('This model has no triangles to make fewer.', { status: 409 })
  if (before > MOST) throw damaged(`${before} triangles`)
  if (target >= before)
    throw new TessaryError(`It has ${before.toLocaleString('en-US')} triangles already.`, {
      status: 409,
    })
  const simplify = await simplifier()
  for (const primitive of primitivesOf(json)) {
    const triangles = trianglesOf(json, primitive)
    if (triangles < LEAST || primitive.attributes.POSITION === undefined) continue
    fold(document, simplify, primitive, Math.max(1, Math.round((triangles * target) / before)))
  }
  const lighter = repack(document)
  return { glb: writeGlb(lighter), before, after: allTriangles(lighter.json) }
}

function primitivesOf({ meshes = [] }: GltfJson) {
  return meshes.flatMap(({ primitives }) => primitives)
}

function allTriangles(json: GltfJson): number {
  return primitivesOf(json).reduce((sum, primitive) => sum + trianglesOf(json, primitive), 0)
}
