import { perState } from '../per-state.ts'
import type { Area } from '../types/areas.ts'
import { hookRing } from './hook-ring.ts'
import { talkFeed } from './talk-feed.ts'

/** The feed of the app while it runs. */
const feed = perState(() => ({ current: undefined as ReturnType<typeof talkFeed> | undefined }))

/** What the window shows of the link at work, and how phones are woken. */
export const talk: Area = {
  answers: { tell: (n, entry) => feed(n).current?.tell(entry) },
  start(n) {
    const newFeed = talkFeed({
      now: () => n.sw.wall(),
      emit: (batch) =>
        n.e.events.emit({ kind: 'talk', talk: batch.map((entry) => ({ ...entry })) }),
      after: (ms, work) => n.e.after(ms, 'tessary: telling what passes over the link', work),
    })
    feed(n).current = newFeed
    const unhook = hookRing(n)
    return () => {
      unhook()
      newFeed.stop()
    }
  },
}
