import type { BuildFailure, BuildOptions, Metafile, Plugin } from 'esbuild'
import { buildFiles, fromTop } from './build-files.ts'

/** What is wrong with a file, by its path from the project’s top. */
type Faults = Map<string, string>

/**
 * Builds what can be built. A source with a fault, which the bundler has told by then, throws it
 * when it is loaded: so one broken screen doesn’t keep the others from being looked at.
 */
export async function buildAroundFaults(options: BuildOptions): Promise<Metafile> {
  const faults: Faults = new Map()
  const plugins = [throwing(faults), ...(options.plugins ?? [])]
  for (;;) {
    try {
      return await buildFiles(faults.size ? { ...options, plugins } : options)
    } catch (error) {
      const countBefore = faults.size
      for (const { text, location } of (error as Partial<BuildFailure>).errors ?? []) {
        if (location) faults.set(location.file, text)
      }
      if (faults.size === countBefore) throw error
    }
  }
}

function throwing(faults: Faults): Plugin {
  const thrown = (path: string) =>
    `throw new Error(${JSON.stringify(`${path}: ${faults.get(path)}`)})`
  return {
    name: 'faults',
    setup({ onResolve, onLoad, resolve }) {
      onResolve({ filter: /./ }, async ({ path, pluginData, ...from }) => {
        if (pluginData === faults || from.kind === 'entry-point') return undefined
        const target = await resolve(path, { ...from, pluginData: faults })
        const file = fromTop(target.path)
        return faults.has(file) ? { path: file, namespace: 'faults' } : target
      })
      // Of a CommonJS module nobody knows beforehand what it exports.
      onLoad({ filter: /./, namespace: 'faults' }, ({ path }) => ({
        contents: `module.exports = {}\n${thrown(path)}`,
      }))
      onLoad({ filter: /./, namespace: 'file' }, ({ path }) =>
        faults.has(fromTop(path)) ? { contents: thrown(fromTop(path)) } : undefined,
      )
    },
  }
}
