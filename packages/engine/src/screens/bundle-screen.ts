import type { BuildFailure } from 'esbuild'
import { bundled } from './bundler.ts'
import { screenWalls } from './screen-walls.ts'

const ENTRY = 'ui/index.tsx'
/** A few lines can double a text each, and the engine and the window hold all of it. */
const MOST_LETTERS = 10_000_000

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
  const { js } = await bundled({
    entryPoints: [ENTRY],
    absWorkingDir: dir,
    plugins: [screenWalls(dir, id, options)],
    format: 'esm',
    target: 'es2022',
    jsx: 'automatic',
    define: { 'process.env.NODE_ENV': '"production"' },
  })
  if (js.length <= MOST_LETTERS) return js
  throw new Error(`it comes to more than ${MOST_LETTERS / 1_000_000} million letters.`)
}

/** The first thing that was wrong. */
export function buildLine(error: unknown): string {
  const { errors, message } = (error ?? {}) as Partial<BuildFailure>
  return errors?.[0]?.text ?? message ?? String(error)
}
