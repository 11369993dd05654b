export interface MtlMaterial {
  /** Red, green and blue from 0 to 1. */
  diffuse?: number[]
  /** Names of pictures. */
  color?: string
  normal?: string
  occlusion?: string
  roughness?: string
}

const MAPS: Record<string, 'color' | 'normal' | 'occlusion' | 'roughness'> = {
  map_kd: 'color',
  norm: 'normal',
  map_bump: 'normal',
  bump: 'normal',
  map_kn: 'normal',
  map_ao: 'occlusion',
  map_ka: 'occlusion',
  map_pr: 'roughness',
  map_ns: 'roughness',
}

/** The materials of an MTL, by name. */
export function readMtl(text: string): Map<string, MtlMaterial> {
  const materials = new Map<string, MtlMaterial>()
  let material: MtlMaterial | undefined
  for (const line of text.split('\n')) {
    const [key = '', ...words] = line.trim().split(/\s+/)
    const member = key.toLowerCase()
    if (member === 'newmtl') {
      material = {}
      materials.set(words.join(' '), material)
    }
    if (!material) continue
    // It may also name a file of a spectrum.
    const color = words.slice(0, 3).map(Number)
    if (member === 'kd' && color.length === 3 && color.every(Number.isFinite))
      material.diffuse = color
    const map = Object.hasOwn(MAPS, member) ? MAPS[member] : undefined
    // Options come before the name.
    if (map && words.length > 0) material[map] = words.at(-1)
  }
  return materials
}
