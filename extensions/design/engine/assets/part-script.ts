import { bundled } from '#packages/engine'
import { assetPath } from '#packages/store'

/** Every engine of this process has the same one. */
const built: { script?: Promise<string> } = {}

/**
 * The browser script that draws `model-3d` elements, with three.js in it. It is built for the first
 * page that needs it, which takes a moment; after a failure the next page tries again.
 */
export function partScript(): Promise<string> {
  built.script ??= buildPart().catch((error) => {
    built.script = undefined
    throw error
  })
  return built.script
}

async function buildPart(): Promise<string> {
  const { js } = await bundled({
    entryPoints: [assetPath('extensions/design/engine/parts/model-3d.ts')],
    target: 'es2022',
    minify: true,
    legalComments: 'none',
  })
  return js
}
