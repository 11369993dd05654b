import { join } from 'node:path'
import type { BuildOptions } from 'esbuild'
import { buildFiles } from './build-files.ts'
import { buildWhenChanged } from './build-when-changed.ts'

const BRIDGE = 'preload.cjs'

/** A window’s sandbox loads one CommonJS file, which can load nothing but the platform. */
const BRIDGE_OPTIONS: BuildOptions = {
  entryPoints: { preload: 'app/windows/preload.ts' },
  outExtension: { '.js': '.cjs' },
  platform: 'node',
  format: 'cjs',
  external: ['electron'],
  sourcemap: false,
}

/** Makes the bridge into the windows’ pages, all that a checkout’s shell needs built of its own. */
export async function buildBridge(): Promise<string> {
  const folder = await buildWhenChanged('shell', BRIDGE, (folder) =>
    buildFiles({ ...BRIDGE_OPTIONS, outdir: folder }),
  )
  return join(folder, BRIDGE)
}

/**
 * Makes the shell for the packed app: one file beside its bridge. `feedKey` is the public key that
 * proves newer versions; with none the app has no way to update itself.
 */
export async function buildPackedShell(folder: string, feedKey = ''): Promise<void> {
  await buildFiles({ ...BRIDGE_OPTIONS, outdir: folder })
  await buildFiles({
    entryPoints: { main: 'app/main.ts' },
    outdir: folder,
    platform: 'node',
    external: ['electron'],
    define: { FEED_PUBLIC_KEY: JSON.stringify(feedKey) },
    // The updater still asks for Node.js’ own modules, and for the platform, in the old way.
    banner: {
      js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url)",
    },
    sourcemap: false,
  })
}
