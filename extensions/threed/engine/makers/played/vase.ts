import {
  addAccessor,
  boundsOf,
  FLOAT,
  INDICES,
  UNSIGNED_SHORT,
  VERTICES,
} from '../../glb/accessors.ts'
import { repack } from '../../glb/repack.ts'
import { writeGlb } from '../../glb/write-glb.ts'
import type { GlbDocument, GltfPrimitive } from '../../types/glb.ts'

/** Quads around the axis, and along the outline: two triangles each, 6,000 in all. */
const AROUND = 60
const ALONG = 50
/** So many rings from the foot up are of clay, and the rest is glazed. */
const CLAY = 18

/** A vase as it comes off the wheel, 1 high, in clay and glaze. */
export function vase(): Buffer {
  const document: GlbDocument = {
    json: {
      asset: { version: '2.0', generator: 'The Tessary' },
      scene: 0,
      scenes: [{ nodes: [0] }],
      nodes: [{ name: 'Vase', mesh: 0 }],
      materials: [
        material('Clay', [0.55, 0.27, 0.16, 1], 0.9),
        material('Glaze', [0.12, 0.36, 0.44, 1], 0.25),
      ],
    },
    bin: new Uint8Array(),
  }
  const primitives = [turned(document, 0, CLAY, 0), turned(document, CLAY, ALONG, 1)]
  document.json.meshes = [{ name: 'Vase', primitives }]
  return writeGlb(repack(document))
}

function material(name: string, baseColorFactor: number[], roughnessFactor: number) {
  return {
    name,
    doubleSided: true,
    pbrMetallicRoughness: { baseColorFactor, metallicFactor: 0, roughnessFactor },
  }
}

/** The rings `from` to `to`, on a lathe. */
function turned(document: GlbDocument, from: number, to: number, look: number): GltfPrimitive {
  const positions: number[] = []
  const normals: number[] = []
  const indices: number[] = []
  for (let ring = from; ring <= to; ring++) {
    const height = ring / ALONG
    const radius = radiusAt(height)
    // Across the outline: where it widens upward, its surface looks down.
    const slope = (radiusAt(height + 0.001) - radiusAt(height - 0.001)) / 0.002
    const length = Math.hypot(1, slope)
    for (let step = 0; step <= AROUND; step++) {
      const angle = (2 * Math.PI * step) / AROUND
      const [x, z] = [Math.sin(angle), Math.cos(angle)]
      positions.push(radius * x, height, radius * z)
      normals.push(x / length, -slope / length, z / length)
      if (ring === to || step === AROUND) continue
      const corner = (ring - from) * (AROUND + 1) + step
      const above = corner + AROUND + 1
      indices.push(corner, corner + 1, above + 1, corner, above + 1, above)
    }
  }
  return {
    attributes: {
      POSITION: vectors(document, positions),
      NORMAL: vectors(document, normals),
    },
    indices: addAccessor(
      document,
      { componentType: UNSIGNED_SHORT, count: indices.length, type: 'SCALAR' },
      new Uint16Array(indices),
      INDICES,
    ),
    material: look,
  }
}

function vectors(document: GlbDocument, numbers: number[]) {
  const values = new Float32Array(numbers)
  const accessor = { componentType: FLOAT, count: values.length / 3, type: 'VEC3' }
  return addAccessor(document, { ...accessor, ...boundsOf(values, 3) }, values, VERTICES)
}

/** A foot, a belly, a neck and a lip. */
function radiusAt(height: number) {
  return 0.2 + 0.11 * Math.sin(5.2 * height - 0.5) + 0.05 * height ** 8
}
