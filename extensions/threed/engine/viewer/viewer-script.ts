import { readFileSync } from 'node:fs'
import { bundled } from '#packages/engine'
import { assetPath } from '#packages/store'

const DRACO = 'node_modules/three/examples/jsm/libs/draco/gltf'

/** Every engine of this process has the same one. */
const built: { script?: Promise<string> } = {}

/**
 * The browser script that draws a model, with three.js in it. It is built for the first page, which
 * takes a moment; after a failure the next page tries again.
 */
export function viewerScript(): Promise<string> {
  built.script ??= buildViewer().catch((error) => {
    built.script = undefined
    throw error
  })
  return built.script
}

async function buildViewer(): Promise<string> {
  const { js } = await bundled({
    entryPoints: [assetPath('extensions/threed/engine/viewer/page/viewer.ts')],
    define: {
      DRACO_DECODER: JSON.stringify({
        js: fileAddress('draco_wasm_wrapper.js', 'text/javascript'),
        wasm: fileAddress('draco_decoder.wasm', 'application/wasm'),
      }),
      // Its loader asks where it lies, to look for a decoder there that it is never sent for. Our own
      // build would put an address in place of the full name.
      'import.meta': '{ "url": "file:///" }',
    },
    target: 'es2022',
    minify: true,
    legalComments: 'none',
  })
  return js
}

/** A file of the decoder as an address that holds it: the page can reach nothing else. */
function fileAddress(name: string, type: string) {
  return `data:${type};base64,${readFileSync(assetPath(`${DRACO}/${name}`), 'base64')}`
}
