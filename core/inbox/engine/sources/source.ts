import { perEngine } from '#packages/engine'
import type { InboxSource } from '../types.ts'
import { fixturesIn, fixturesSource } from './fixtures.ts'
import { servicesSource } from './services.ts'

const played = perEngine<{ source?: InboxSource }>(() => ({}))

const real = perEngine((e) => {
  const path = process.env.INBOX_FIXTURES
  return path ? fixturesSource(path, e.log) : servicesSource(e)
})

/** What this engine’s Inbox reads through: the connected accounts, or the file that `INBOX_FIXTURES` names. */
export function source(): InboxSource {
  return played().source ?? real()
}

/** For tests, which play the services. */
export function readThrough(source: InboxSource) {
  played().source = source
}

/** What the fixtures file wants raised and asked at each start. */
export function fixtureExtras(): Pick<ReturnType<typeof fixturesIn>, 'raised' | 'asks'> {
  const path = process.env.INBOX_FIXTURES
  return path ? fixturesIn(path) : { raised: [], asks: [] }
}
