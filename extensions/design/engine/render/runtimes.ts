import { readFileSync } from 'node:fs'
import { bundled } from '#packages/engine'
import { assetPath } from '#packages/store'

export type Runtime = 'server' | 'serverDev' | 'client'

/** The text of a script that runs beside a design’s own. */
export function pageScript(name: string): string {
  return readFileSync(pageFile(name), 'utf8')
}

/** React as a script that sets `__R`: what a bundle draws with here, or runs with in a browser. */
export async function buildRuntime(runtime: Runtime): Promise<string> {
  const mode = runtime === 'serverDev' ? 'development' : 'production'
  const renderer = `node_modules/react-dom/cjs/react-dom-server-legacy.browser.${mode}.js`
  const { js } = await bundled({
    entryPoints: [pageFile(runtime === 'client' ? 'client.js' : 'server.js')],
    // The package offers it to Node.js and browsers only together with what streams.
    alias: { 'static-renderer': assetPath(renderer) },
    define: { 'process.env.NODE_ENV': JSON.stringify(mode) },
    minify: true,
    legalComments: 'none',
  })
  return js
}

function pageFile(name: string) {
  return assetPath(`extensions/design/engine/render/page/${name}`)
}
