import type { GltfJson } from '../types/glb.ts'

/** They keep a shape’s data in a form that 3D doesn’t read. */
export const COMPRESSIONS = [
  'KHR_draco_mesh_compression',
  'EXT_meshopt_compression',
  'KHR_meshopt_compression',
]

export function useExtension(json: GltfJson, name: string) {
  if (!json.extensionsUsed?.includes(name))
    json.extensionsUsed = [...(json.extensionsUsed ?? []), name]
}

export function dropExtensionIfUnused(json: GltfJson, name: string) {
  if (!json.materials?.some(({ extensions }) => extensions?.[name])) dropExtension(json, name)
}

export function dropExtension(json: GltfJson, name: string) {
  const others = json.extensionsUsed?.filter((used) => used !== name)
  if (others?.length) json.extensionsUsed = others
  else delete json.extensionsUsed
}
