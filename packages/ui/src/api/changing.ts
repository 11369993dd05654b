export type Changing<Value> = ReturnType<typeof changing<Value>>

/** A value that others watch. */
export function changing<Value>(first: Value) {
  const listeners = new Set<() => void>()
  let value = first

  function onChange(changed: () => void) {
    listeners.add(changed)
    return () => void listeners.delete(changed)
  }

  return {
    now: () => value,
    onChange,
    set(next: Value) {
      if (next === value) return
      value = next
      for (const changed of [...listeners]) changed()
    },
    /** Ends once it is one of these. */
    async until(...wanted: Value[]) {
      while (!wanted.includes(value)) {
        const { promise, resolve } = Promise.withResolvers<void>()
        const leave = onChange(resolve)
        await promise.finally(leave)
      }
    },
  }
}
