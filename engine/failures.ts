import { expectedFailure } from '#packages/contracts'
import type { Engine } from '#packages/engine'

/** Whoever reads along may leave, as a closed terminal does: that ends no work. */
export function outliveReaders() {
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
}

/**
 * Keeps one forgotten promise from ending everybody’s work. After an exception that nobody
 * caught nothing can be relied on: the process ends at once, closing nothing.
 */
export function watchFailures(e: Engine) {
  process.on('unhandledRejection', (reason) => {
    e.log('engine: a promise failed with nobody waiting', stackOf(reason))
  })
  process.on('uncaughtException', (error) => {
    tellEnd(e, error)
    process.exit(1)
  })
}

/** Ends a start that came to no engine: in words where the cause is known, else with its stack. */
export function endStart(error: unknown): never {
  const failure = expectedFailure(error)
  if (!failure) throw error
  const { line, fix, detail } = failure
  console.error([line, fix, detail && `(${detail})`].filter(Boolean).join(' '))
  process.exit(1)
}

export function tellEnd(e: Engine, error: unknown) {
  e.log('engine: stopped by an error nobody caught', stackOf(error))
}

function stackOf(reason: unknown) {
  return reason instanceof Error ? (reason.stack ?? reason.message) : reason
}
