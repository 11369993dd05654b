import type { PartChange } from '#packages/parts/src/threed/messages.ts'
import type {
  ChangedParts,
  GltfJson,
  GltfMaterial,
  ModelPart,
  PlacedPicture,
} from '../types/glb.ts'
import { clamped, linearOf, rounded } from './colours.ts'
import { dropExtensionIfUnused, useExtension } from './extensions.ts'
import { CLEARCOAT, partsOf } from './parts-of.ts'
import { place } from './place.ts'
import { readGlb } from './read-glb.ts'
import { repack } from './repack.ts'
import { writeGlb } from './write-glb.ts'

/** Changes materials and lays pictures on the surface. */
export function withParts(
  glb: Uint8Array,
  changes: PartChange[],
  pictures: PlacedPicture[],
): ChangedParts {
  const document = readGlb(glb)
  const { json } = document
  const parts = partsOf(json)
  const changed = changes.flatMap((change) => {
    const part = parts[change.index]
    const material = json.materials?.[change.index]
    const fields = part && material ? changeMaterial(material, part, change) : []
    return part && fields.length > 0 ? [`${part.name} ${fields.join(', ')}`] : []
  })
  tellClearcoat(json)
  const before = parts.filter(({ placed }) => placed).length
  pictures.forEach((picture, index) => {
    place(document, picture, before + index + 1)
    changed.push(`a picture placed on ${picture.on || 'it'}`)
  })
  return { glb: writeGlb(repack(document)), line: changed.join('; '), changed }
}

/** Changes only what differs from the part, and tells that in words. */
function changeMaterial(material: GltfMaterial, part: ModelPart, change: PartChange): string[] {
  material.pbrMetallicRoughness ??= {}
  const look = material.pbrMetallicRoughness
  const changed: string[] = []
  const differs = (field: 'metal' | 'rough' | 'clearcoat' | 'glow') => {
    if (change[field] === undefined) return undefined
    const value = rounded(clamped(change[field]), 2)
    return value === part[field] ? undefined : value
  }

  const recoloured = change.color !== undefined && change.color.toLowerCase() !== part.color
  if (recoloured) {
    look.baseColorFactor = [...linearOf(change.color ?? ''), look.baseColorFactor?.[3] ?? 1]
    changed.push('colour')
  }
  const metal = differs('metal')
  if (metal !== undefined) {
    look.metallicFactor = metal
    changed.push('metal')
  }
  const rough = differs('rough')
  if (rough !== undefined) {
    look.roughnessFactor = rough
    changed.push('rough')
  }
  const clearcoat = differs('clearcoat')
  if (clearcoat !== undefined) {
    setClearcoat(material, clearcoat)
    changed.push('clear coat')
  }
  const glow = differs('glow')
  if (glow !== undefined || (recoloured && part.glow > 0))
    setGlow(material, look.baseColorFactor, glow ?? part.glow)
  if (glow !== undefined) changed.push('glow')
  return changed
}

function setClearcoat(material: GltfMaterial, clearcoatFactor: number) {
  const { [CLEARCOAT]: _, ...others } = material.extensions ?? {}
  const extensions =
    clearcoatFactor > 0
      ? { ...others, [CLEARCOAT]: { clearcoatFactor, clearcoatRoughnessFactor: 0.08 } }
      : others
  if (Object.keys(extensions).length > 0) material.extensions = extensions
  else delete material.extensions
}

/** A part glows in its own colour. */
function setGlow(material: GltfMaterial, color: number[] = [1, 1, 1], glow: number) {
  if (glow > 0) material.emissiveFactor = color.slice(0, 3).map((each) => rounded(each * glow, 4))
  else delete material.emissiveFactor
}

function tellClearcoat(json: GltfJson) {
  if (json.materials?.some(({ extensions }) => extensions?.[CLEARCOAT]))
    useExtension(json, CLEARCOAT)
  else dropExtensionIfUnused(json, CLEARCOAT)
}
