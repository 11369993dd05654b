/**
 * A browser opens six connections to one place, for all its pages together: one that has been
 * hidden for a while gives its own back.
 */
const HIDDEN_MS = 30_000

/** Whether the page rests, being out of sight. `onRest` is called as that begins. */
export function pageRest(onRest: () => void) {
  let resting = false
  let later: ReturnType<typeof setTimeout>
  let wake = () => {}

  document.addEventListener('visibilitychange', () => {
    clearTimeout(later)
    if (document.hidden) {
      later = setTimeout(() => {
        resting = true
        onRest()
      }, HIDDEN_MS)
    } else {
      resting = false
      wake()
    }
  })

  return {
    resting: () => resting,
    /** Ends when somebody looks at the page again. */
    async over() {
      if (!resting) return
      const { promise, resolve } = Promise.withResolvers<void>()
      wake = resolve
      await promise
    },
  }
}
