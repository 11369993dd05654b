import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { pageDocument } from './page-document.ts'

/**
 * The page that the painter opens from a file. `glb` lies beside it: written into the page, a model of
 * 50 MB takes Chrome 20 seconds to read, and one of 400 MB is longer than a text may be.
 */
export function paintedPage(
  glb: string,
  { dark = false, lights }: { dark?: boolean; lights?: ModelLights } = {},
): Promise<string> {
  return pageDocument({ glb, paint: true, dark, ...(lights && { lights }) })
}
