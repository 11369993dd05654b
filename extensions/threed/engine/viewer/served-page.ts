import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { notBuilt } from '../not-built.ts'

export interface ServedPageOptions {
  /** The GLB’s address, with the door’s token. */
  glb: string
  /** The door’s. */
  origin: string
  title: string
  dark: boolean
  lights?: ModelLights
  sync?: boolean
  turn?: boolean
}

/** The page that a screen shows in a frame, with the policy that it is served under. */
export async function servedPage(
  options: ServedPageOptions,
): Promise<{ html: string; csp: string }> {
  return notBuilt('servedPage', options)
}
