import { join, relative, sep } from 'node:path'
import type { BuildOptions, Metafile } from 'esbuild'
import { writeAtomic } from '#packages/store/src/write-atomic.ts'

export const ROOT = join(import.meta.dirname, '..')

/** A path as the bundler tells it: from the project’s top, with slashes. */
export function fromTop(path: string) {
  return relative(ROOT, path).replaceAll(sep, '/')
}

/**
 * Bundles sources into files, each written whole, since another start may do the same. One at a
 * time: it ends the bundler, a process of its own that would outlive the start.
 */
export async function buildFiles(options: BuildOptions): Promise<Metafile> {
  const { build, stop } = await import('esbuild')
  try {
    const { metafile, outputFiles } = await build({
      absWorkingDir: ROOT,
      bundle: true,
      format: 'esm',
      tsconfigRaw: {},
      charset: 'utf8',
      // For browsers, and for Node.js with --enable-source-maps.
      sourcemap: 'linked',
      ...options,
      metafile: true,
      write: false,
    })
    // The entries come first, and ask for the others.
    for (const { path, contents } of outputFiles.toReversed()) writeAtomic(path, contents)
    return metafile
  } finally {
    await stop()
  }
}
