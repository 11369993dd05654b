import type { BuildFailure, BuildOptions } from 'esbuild'

/**
 * One script, and one style sheet when anything in it has styles. No file is written. Throws the
 * bundler’s failure: with `errors` when it found the fault in what it read, without when it broke
 * itself.
 */
export async function bundled(options: BuildOptions): Promise<{ js: string; css: string }> {
  // Only here: the bundler is a program of its own, which most starts of the engine never need.
  const { build, stop } = await import('esbuild')
  try {
    const { outputFiles } = await build({
      ...options,
      bundle: true,
      write: false,
      format: 'iife',
      platform: 'browser',
      target: 'es2020',
      logLevel: 'silent',
      // Else a tsconfig.json above the folder would have a say.
      tsconfigRaw: {},
    })
    const css = outputFiles.find(({ path }) => path.endsWith('.css'))
    const js = outputFiles.find((file) => file !== css)
    return { js: js?.text ?? '', css: css?.text ?? '' }
  } catch (error) {
    // Some sources end the bundler itself, which then builds nothing more until it is told so.
    if (!(error as Partial<BuildFailure>).errors) await stop()
    throw error
  }
}
