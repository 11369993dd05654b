import { type Material, MeshPhysicalMaterial, MeshStandardMaterial } from 'three'
import type { PartChange } from '#packages/parts/src/threed/messages.ts'
import type { LoadedModel, PartMesh } from './load-model.ts'

/** Shows a part as it will look once the change is kept. */
export function changePart({ meshes }: LoadedModel, change: PartChange) {
  for (const wearer of meshes) if (wearer.part === change.index) changeLook(wearer, change)
}

function changeLook({ mesh }: PartMesh, { color, metal, rough, clearcoat, glow }: PartChange) {
  // One that no light falls on has its colour alone.
  const lit = mesh.material instanceof MeshStandardMaterial
  if (lit && clearcoat !== undefined) {
    mesh.material = coatable(mesh.material)
    mesh.material.clearcoat = clearcoat
    mesh.material.clearcoatRoughness = 0.08
  }
  const { material } = mesh
  const before = lit ? glowOf(material) : 0
  if (color !== undefined) material.color.set(color)
  if (!lit) return
  if (metal !== undefined) material.metalness = metal
  if (rough !== undefined) material.roughness = rough
  // A part glows in its own colour.
  if (glow !== undefined || (color !== undefined && before > 0))
    material.emissive.copy(material.color).multiplyScalar(glow ?? before)
}

/** Only the material of another kind has a clear coat, and it takes longer to draw. */
function coatable(material: InstanceType<typeof Material>) {
  if (material instanceof MeshPhysicalMaterial) return material
  const physical = new MeshPhysicalMaterial()
  const { defines } = physical
  MeshStandardMaterial.prototype.copy.call(physical, material)
  physical.defines = defines
  return physical
}

function glowOf({ color, emissive }: InstanceType<typeof MeshStandardMaterial>): number {
  const base = Math.max(color.r, color.g, color.b)
  const light = Math.max(emissive.r, emissive.g, emissive.b)
  return Math.min(1, base > 0.001 ? light / base : light)
}
