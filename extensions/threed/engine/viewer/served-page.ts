import { randomBytes } from 'node:crypto'
import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { pageDocument } from './page-document.ts'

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
  const { glb, origin, title, dark, lights, sync, turn } = options
  const nonce = randomBytes(12).toString('base64')
  const settings = {
    glb,
    paint: false,
    dark,
    ...(lights && { lights }),
    ...(sync && { sync }),
    ...(turn && { turn }),
  }
  return { html: await pageDocument(settings, { title, nonce }), csp: policyOf(nonce, origin) }
}

function policyOf(nonce: string, origin: string) {
  return [
    'sandbox allow-scripts',
    "default-src 'none'",
    // Compressed models are unpacked by WebAssembly. It allows no other code.
    `script-src 'nonce-${nonce}' 'wasm-unsafe-eval'`,
    "style-src 'unsafe-inline'",
    `img-src ${origin} data: blob:`,
    `connect-src ${origin} data: blob:`,
    'worker-src blob:',
    "base-uri 'none'",
    "form-action 'none'",
    'frame-ancestors * file:',
  ].join('; ')
}
