interface Passes {
  again: boolean
  ended: Promise<void>
}

/**
 * Has one pass at a time go over a folder. However many are asked for meanwhile, exactly one more
 * follows, and all who asked wait for the last.
 */
export function onePass(pass: (path: string) => Promise<void>) {
  const under = new Map<string, Passes>()

  async function work(path: string, passes: Passes) {
    try {
      while (passes.again) {
        passes.again = false
        await pass(path)
      }
    } finally {
      under.delete(path)
    }
  }

  return {
    go(path: string): Promise<void> {
      const before = under.get(path)
      if (before) {
        before.again = true
        return before.ended
      }
      const passes: Passes = { again: true, ended: Promise.resolve() }
      under.set(path, passes)
      passes.ended = work(path, passes)
      return passes.ended
    },

    /** Waits for those under way, and asks for none. */
    async settled(path: string) {
      await under.get(path)?.ended
    },
  }
}
