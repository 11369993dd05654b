import type { BuildFailure } from 'esbuild'
import { screenWalls } from './screen-walls.ts'

const ENTRY = 'ui/index.tsx'

export interface ScreenOptions {
  /** The person’s own extension, whose screen imports what it likes. */
  loose?: boolean
  /** The folders of its data, from which no code is taken. */
  own?: string[]
}

/**
 * The text of one ES module made from the screen in an extension’s folder. What the window has
 * itself isn’t in it: the module takes that from `__tessaryScreen` as it loads. Throws the
 * bundler’s failure, which `buildLine` puts in words.
 */
export async function bundleScreen(
  dir: string,
  id: string,
  options: ScreenOptions = {},
): Promise<string> {
  // Only here: the bundler is a program of its own, which most starts of the engine never need.
  const { build, stop } = await import('esbuild')
  try {
    const { outputFiles } = await build({
      entryPoints: [ENTRY],
      absWorkingDir: dir,
      plugins: [screenWalls(dir, id, options)],
      bundle: true,
      write: false,
      format: 'esm',
      platform: 'browser',
      target: 'es2022',
      jsx: 'automatic',
      define: { 'process.env.NODE_ENV': '"production"' },
      logLevel: 'silent',
      // Else a tsconfig.json above the folder would have a say.
      tsconfigRaw: {},
    })
    return outputFiles[0]?.text ?? ''
  } catch (error) {
    // Some sources end the bundler itself, which then builds no other screen until it is told so.
    if (!(error as Partial<BuildFailure>).errors) await stop()
    throw error
  }
}

/** The first thing that was wrong. */
export function buildLine(error: unknown): string {
  const { errors, message } = (error ?? {}) as Partial<BuildFailure>
  return errors?.[0]?.text ?? message ?? String(error)
}
