import type { GltfJson, GltfMaterial, ModelPart } from '../types/glb.ts'
import { hexOf, rounded } from './colours.ts'

export const CLEARCOAT = 'KHR_materials_clearcoat'

/** What tools call a thing that nobody named. */
const GENERIC =
  /^(?:material|mat|default|defaultmaterial|lambert|phong|standard|surface|baked|g|geometry|geom|mesh|object|obj|node|group|scene|model|primitive|untitled)?[\s_.-]*\d*$/i

/** A model’s parts: its materials, each by a name that says something. The page that draws it reads them too. */
export function partsOf(json: GltfJson): ModelPart[] {
  const wearers = wearersOf(json)
  const times = new Map<string, number>()
  return (json.materials ?? []).map((material, index) => {
    const names = [material.name?.trim(), wearers.get(index)]
    const name = names.find((each) => each && !GENERIC.test(each)) ?? `Part ${index + 1}`
    const time = (times.get(name) ?? 0) + 1
    times.set(name, time)
    return {
      index,
      name: (time > 1 ? `${name} ${time}` : name).slice(0, 40),
      ...lookOf(material),
      ...(material.extras?.placed === true && { placed: true as const }),
    }
  })
}

/** The name of the first mesh that has each material. */
function wearersOf({ nodes = [], meshes = [] }: GltfJson) {
  const wearers = new Map<number, string>()
  for (const node of nodes) {
    const mesh = meshes[node.mesh ?? -1]
    for (const { material } of mesh?.primitives ?? []) {
      if (material === undefined || wearers.has(material)) continue
      wearers.set(material, (mesh?.name || node.name || '').trim())
    }
  }
  return wearers
}

function lookOf({ pbrMetallicRoughness = {}, emissiveFactor = [0], extensions }: GltfMaterial) {
  const { baseColorFactor = [1, 1, 1, 1], baseColorTexture } = pbrMetallicRoughness
  const { metallicFactor = 1, roughnessFactor = 1 } = pbrMetallicRoughness
  const clearcoat = extensions?.[CLEARCOAT] as { clearcoatFactor?: number } | undefined
  const base = Math.max(...baseColorFactor.slice(0, 3))
  const glow = Math.max(...emissiveFactor)
  return {
    color: hexOf(baseColorFactor),
    metal: rounded(metallicFactor, 2),
    rough: rounded(roughnessFactor, 2),
    clearcoat: rounded(clearcoat?.clearcoatFactor ?? 0, 2),
    glow: rounded(Math.min(1, base > 0.001 ? glow / base : glow), 2),
    textured: baseColorTexture !== undefined,
  }
}
