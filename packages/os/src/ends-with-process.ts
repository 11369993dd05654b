const ends = new Set<() => void>()

/**
 * Has `end` run when the engine process exits; the answer takes it back. One exit hook serves
 * them all. `end` must be synchronous, nothing else runs by then.
 */
export function endsWithProcess(end: () => void) {
  if (ends.size === 0) process.on('exit', endAll)
  ends.add(end)
  return () => {
    if (ends.delete(end) && ends.size === 0) process.off('exit', endAll)
  }
}

function endAll() {
  for (const end of ends) {
    try {
      end()
    } catch {
      // One that fails must keep neither the others nor the exit code.
    }
  }
}
