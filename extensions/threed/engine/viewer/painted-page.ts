import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { pageDocument } from './page-document.ts'

/** The page that the painter opens from a file: the whole model is in it. */
export function paintedPage(
  glb: Uint8Array,
  { dark = false, lights }: { dark?: boolean; lights?: ModelLights } = {},
): Promise<string> {
  const base64 = Buffer.from(glb.buffer, glb.byteOffset, glb.byteLength).toString('base64')
  const address = `data:model/gltf-binary;base64,${base64}`
  return pageDocument({ glb: address, paint: true, dark, ...(lights && { lights }) })
}
