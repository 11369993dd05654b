import type { BuildFailure, BuildOptions } from 'esbuild'

/** An import made of pieces can have it look through the whole disk. */
const MOST_MS = 30_000

/**
 * One script, and one style sheet when anything in it has styles. No file is written. Throws the
 * bundler’s failure: with `errors` when it found the fault in what it read, without when it broke
 * itself or took too long.
 */
export async function bundled(options: BuildOptions): Promise<{ js: string; css: string }> {
  // Only here: the bundler is a program of its own, which most starts of the engine never need.
  const { build, stop } = await import('esbuild')
  const late = Promise.withResolvers<never>()
  const tooLong = new Error(`Building took more than ${MOST_MS / 1000} seconds.`)
  const timer = setTimeout(late.reject, MOST_MS, tooLong)

  async function attempt() {
    const building = build({
      target: 'es2020',
      ...options,
      bundle: true,
      write: false,
      format: 'iife',
      platform: 'browser',
      logLevel: 'silent',
      // Else a tsconfig.json above the folder would have a say.
      tsconfigRaw: {},
    })
    try {
      return await Promise.race([building, late.promise])
    } catch (error) {
      // Some sources end the bundler itself, which then builds nothing more until it is told so.
      if (!(error as Partial<BuildFailure>).errors) await stop()
      throw error
    }
  }

  try {
    const { outputFiles } = await attempt().catch((error: Partial<BuildFailure>) => {
      if (error.errors || error === tooLong) throw error
      // One bundler builds all designs: another one’s sources may have ended it.
      return attempt()
    })
    const css = outputFiles?.find(({ path }) => path.endsWith('.css'))
    const js = outputFiles?.find((file) => file !== css)
    return { js: js?.text ?? '', css: css?.text ?? '' }
  } finally {
    clearTimeout(timer)
  }
}
