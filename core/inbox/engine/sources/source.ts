import { perEngine } from '#packages/engine'
import { inbox } from '../bound.ts'
import type { InboxSource } from '../types.ts'
import { fixturesIn, fixturesSource } from './fixtures.ts'
import { servicesSource } from './services.ts'

const reading = perEngine<{ source?: InboxSource }>(() => ({}))

/**
 * What this engine’s Inbox reads through: the connected accounts, or the file that `INBOX_FIXTURES`
 * names. An answer that comes once the engine has closed throws instead, so that nobody who waited
 * for it writes: a `catch` around one begins with `inbox().closed.throwIfAborted()`.
 */
export function source(): InboxSource {
  reading().source ??= untilClosed(sourceHere())
  return reading().source as InboxSource
}

/** For tests, which play the services. */
export function readThrough(source: InboxSource) {
  reading().source = untilClosed(source)
}

/** What the fixtures file wants raised and asked at each start. */
export function fixtureExtras(): Pick<ReturnType<typeof fixturesIn>, 'raised' | 'asks'> {
  const path = process.env.INBOX_FIXTURES
  return path ? fixturesIn(path) : { raised: [], asks: [] }
}

function sourceHere() {
  const { e } = inbox()
  const path = process.env.INBOX_FIXTURES
  return path ? fixturesSource(path, e.log) : servicesSource(e)
}

function untilClosed(source: InboxSource) {
  const { closed } = inbox()
  const members = Object.entries(source).map(([name, member]) => {
    if (typeof member !== 'function') return [name, member]
    const guarded = async (...question: unknown[]) => {
      try {
        return await Reflect.apply(member, source, question)
      } finally {
        closed.throwIfAborted()
      }
    }
    return [name, guarded]
  })
  return Object.fromEntries(members) as InboxSource
}
