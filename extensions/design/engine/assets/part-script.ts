import { assetPath } from '#packages/store'

/** Every engine of this process has the same one. */
const kept: { script?: Promise<string> } = {}

/**
 * The browser script that draws `model-3d` elements, with three.js in it. It is built for the first
 * page that needs it, which takes a moment; after a failure the next page tries again.
 */
export function partScript(): Promise<string> {
  kept.script ??= bundled().catch((error) => {
    kept.script = undefined
    throw error
  })
  return kept.script
}

async function bundled(): Promise<string> {
  const { build } = await import('esbuild')
  const { outputFiles } = await build({
    entryPoints: [assetPath('extensions/design/engine/parts/model-3d.ts')],
    bundle: true,
    write: false,
    format: 'iife',
    platform: 'browser',
    target: 'es2022',
    minify: true,
    legalComments: 'none',
    logLevel: 'silent',
    tsconfigRaw: {},
  })
  return outputFiles[0]?.text ?? ''
}
