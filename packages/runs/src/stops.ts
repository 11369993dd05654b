/** Which runs Stop was pressed on since the engine started, and how their work hears of it. */
export function stops(isOpen: (run: string) => boolean) {
  const stopped = new Set<string>()
  const controllers = new Map<string, AbortController>()

  return {
    isStopped: (run: string) => stopped.has(run),
    mark(run: string) {
      stopped.add(run)
    },
    /** Tells the work of a marked run. */
    abort(run: string) {
      controllers.get(run)?.abort()
      controllers.delete(run)
    },
    signalOf(run: string): AbortSignal {
      if (stopped.has(run)) return AbortSignal.abort()
      const controller = controllers.get(run) ?? new AbortController()
      // One that is kept nowhere, as a passing read, never ends, and would be held for ever.
      if (isOpen(run)) controllers.set(run, controller)
      return controller.signal
    },
    /** Nobody stops a run that ended by itself. */
    ended(run: string) {
      if (!stopped.has(run)) controllers.delete(run)
    },
    /** The run goes on, and may be stopped again. */
    reopen(run: string) {
      stopped.delete(run)
    },
    clear() {
      stopped.clear()
      controllers.clear()
    },
  }
}
