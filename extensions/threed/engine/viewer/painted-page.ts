import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { notBuilt } from '../not-built.ts'

/** The page that the painter opens from a file: the whole model is in it. */
export async function paintedPage(
  glb: Uint8Array,
  options: { dark?: boolean; lights?: ModelLights } = {},
): Promise<string> {
  return notBuilt('paintedPage', glb, options)
}
