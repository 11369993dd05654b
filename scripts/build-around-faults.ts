import { join } from 'node:path'
import type { BuildFailure, BuildOptions, Metafile, Plugin } from 'esbuild'
import { buildFiles, ROOT } from './build-files.ts'

/**
 * Builds what can be built. A source with a fault, which the bundler has told by then, throws it
 * when it is loaded: so one broken screen doesn’t keep the others from being looked at.
 */
export async function buildAroundFaults(options: BuildOptions): Promise<Metafile> {
  const faults = new Map<string, string>()
  const plugins = [...(options.plugins ?? []), throwing(faults)]
  for (;;) {
    try {
      return await buildFiles({ ...options, plugins })
    } catch (error) {
      const known = faults.size
      for (const { text, location } of (error as Partial<BuildFailure>).errors ?? []) {
        if (location) faults.set(join(ROOT, location.file), `${location.file}: ${text}`)
      }
      if (faults.size === known) throw error
    }
  }
}

function throwing(faults: Map<string, string>): Plugin {
  return {
    name: 'faults',
    setup({ onLoad }) {
      if (faults.size === 0) return
      onLoad({ filter: /./, namespace: 'file' }, ({ path }) => {
        const fault = faults.get(path)
        // Of a CommonJS module nobody knows beforehand what it exports.
        const contents = `module.exports = {}\nthrow new Error(${JSON.stringify(fault)})`
        return fault === undefined ? undefined : { contents, loader: 'js' }
      })
    },
  }
}
