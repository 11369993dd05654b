import type { BuildFailure, BuildOptions } from 'esbuild'
import { inTurn } from '#packages/contracts'
import { bundlerMemory } from './bundler-memory.ts'

/** An import made of pieces can have it look through the whole disk. */
const MOST_MS = 30_000

/** A few lines can double a text each. */
const MOST_BYTES = 1_000_000_000
const LOOK_MS = 100

/**
 * Ends each build that is under way. There is one bundler for the whole process, and once it is
 * stopped, it never settles what it was at.
 */
const underWay = new Set<(why: Error) => void>()

/** What was ended with others is built again by itself: then it is to blame, or goes well. */
const alone = inTurn()

/**
 * Builds what somebody else may have written: a screen of a design, or an extension’s. Answers one
 * script, and one style sheet when anything in it has styles. No file is written. Throws the
 * bundler’s failure: with `errors` when it found the fault in what it read, without when it broke
 * itself or needed too much time or memory.
 */
export async function bundled(
  options: BuildOptions,
  mostBytes = MOST_BYTES,
): Promise<{ js: string; css: string }> {
  const build = () => attempt(options, mostBytes)
  const { outputFiles } = await build().catch((error: Partial<BuildFailure>) => {
    if (error.errors || error instanceof TooLong) throw error
    return alone(build)
  })
  const css = outputFiles?.find(({ path }) => path.endsWith('.css'))
  const js = outputFiles?.find((file) => file !== css)
  return { js: js?.text ?? '', css: css?.text ?? '' }
}

class TooLong extends Error {}
class Ended extends Error {}

async function attempt(options: BuildOptions, mostBytes: number) {
  // Only here: the bundler is a program of its own, which most starts of the engine never need.
  const { build, stop } = await import('esbuild')
  const end = Promise.withResolvers<never>()
  underWay.add(end.reject)
  const timer = setTimeout(() => {
    end.reject(new TooLong(`Building took more than ${MOST_MS / 1000} seconds.`))
  }, MOST_MS)
  const looking = setInterval(() => {
    if (bundlerMemory() <= mostBytes) return
    end.reject(new Error(`Building took more than ${mostBytes / 1_000_000} MB of memory.`))
  }, LOOK_MS)

  try {
    const building = build({
      target: 'es2020',
      format: 'iife',
      ...options,
      bundle: true,
      write: false,
      platform: 'browser',
      logLevel: 'silent',
      // Else a tsconfig.json above the folder would have a say.
      tsconfigRaw: {},
    })
    return await Promise.race([building, end.promise])
  } catch (error) {
    underWay.delete(end.reject)
    // Some sources end the bundler itself, which then builds nothing more until it is told so.
    if (!(error as Partial<BuildFailure>).errors && !(error instanceof Ended)) {
      for (const reject of underWay) reject(new Ended('Other sources ended the bundler.'))
      await stop()
    }
    throw error
  } finally {
    underWay.delete(end.reject)
    clearTimeout(timer)
    clearInterval(looking)
  }
}
