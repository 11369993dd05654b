import { inTurn, messageOf } from '#packages/contracts'
import type { Backfill, People, PeopleOptions, Person, Sender } from '../types/people.ts'
import { fillAccount, idOf } from './fill-account.ts'
import { addressIn, knownPeople } from './known-people.ts'
import { addressOf, fetchPictures, pictureFile, SIZES } from './pictures.ts'

const AGAIN_MS = 24 * 60 * 60 * 1000

/**
 * The people whom the connected services’ messages come from, with a small square picture of each.
 *
 * Pictures are fetched in the background, one at a time and once a day at most. Under a flow
 * nothing runs by itself: `settle` does it all, in sorted order, so that a replay asks the same.
 * After `stop` nothing is written, not even what was being fetched.
 */
export function people(options: PeopleOptions): People {
  const { files, fetch, now, connected, flow = false } = options
  const everyone = knownPeople(files)
  const stopping = new AbortController()
  const stopped = () => stopping.signal.aborted
  /** The keys of those whose picture is to be fetched. */
  const queue = new Set<string>()
  /** The backfills that run or wait, by account. */
  const backfills = new Map<string, Promise<void>>()
  /** Those that wait for `settle` under a flow. */
  const aside = new Map<string, () => Promise<void>>()
  let nudged: NodeJS.Timeout | undefined
  let running: Promise<void> | undefined
  const oneByOne = inTurn()
  let landed = false

  function log(line: string, error: unknown) {
    if (!stopped()) options.log(line, messageOf(error))
  }

  function seen(sender: Sender, owner = false) {
    const { service, connector = service, account = '', name, handle, pic } = sender
    const id = idOf(sender)
    if (!id || stopped()) return
    const key = keyOf(service, account, id)
    const before = everyone.get(key)
    const email = addressIn(sender.email)
    const person: Person = {
      ...(before ?? { key, service, account, id, seen: now() }),
      connector,
      name: name || before?.name || id,
      ...(handle && { handle }),
      ...(email && { email }),
      ...(pic && /^https:\/\//i.test(pic) && { link: pic }),
      ...(owner && { owner }),
    }
    everyone.keep(person)
    if (due(person)) queue.add(key)
    nudge()
  }

  function due(person: Person) {
    const { tried } = person
    return addressOf(person) !== undefined && (tried === undefined || now() - tried >= AGAIN_MS)
  }

  const waiting = () => queue.size > 0 || everyone.unwritten()

  function nudge() {
    if (flow || nudged || running || stopped() || !waiting()) return
    nudged = setTimeout(() => {
      nudged = undefined
      run().then(nudge, (error) => log('people: what was seen couldn’t be written', error))
    }, 0).unref()
  }

  /** One at a time: whoever wants a run while there is one gets that. */
  function run() {
    running ??= fetchQueued().finally(() => {
      running = undefined
    })
    return running
  }

  async function fetchQueued() {
    // Also those who join while it runs.
    for (const key of queue) {
      queue.delete(key)
      await fetchFor(key)
    }
    write()
  }

  async function fetchFor(key: string) {
    const person = everyone.get(key)
    const address = person && addressOf(person)
    if (!address || !due(person) || !connected(person.connector, person.account)) return
    const pictures = await fetchPictures(address, fetch, stopping.signal).catch((error) =>
      log(`people: no picture for ${person.service}:${person.id}`, error),
    )
    if (stopped()) return
    if (pictures) {
      for (const { size, jpeg } of pictures) files.writeBytes(pictureFile(person, size), jpeg)
      landed = true
    } else {
      for (const size of SIZES) files.remove(pictureFile(person, size))
    }
    // They may have been seen again meanwhile.
    const { has, ...rest } = everyone.get(key) ?? person
    everyone.keep({ ...rest, ...(pictures && { has: true }), tried: now() })
  }

  function write() {
    if (stopped() || !everyone.unwritten()) return
    everyone.write()
    if (!landed) return
    landed = false
    options.changed?.()
  }

  function backfill(asked: Backfill) {
    const { service, connector = service, account = '' } = asked
    const key = `${service}:${account}`
    const already = backfills.get(key)
    if (stopped() || already) return already ?? Promise.resolve()

    async function fill() {
      try {
        await fillAccount(asked, {
          going: () => !stopped() && connected(connector, account),
          known: (id) => everyone.get(keyOf(service, account, id)) !== undefined,
          hasOwner: () =>
            everyone.list().some((p) => p.owner && p.service === service && p.account === account),
          seen: (sender, owner) => seen({ ...sender, service, connector, account }, owner),
          log,
        })
      } catch (error) {
        log(`people: the backfill of ${key} stopped`, error)
      }
      backfills.delete(key)
      ended.resolve()
    }
    const ended = Promise.withResolvers<void>()
    backfills.set(key, ended.promise)
    if (flow) aside.set(key, fill)
    else void fill()
    return ended.promise
  }

  async function settle() {
    clearTimeout(nudged)
    nudged = undefined
    while (!stopped() && (waiting() || running || backfills.size > 0)) {
      await Promise.all(backfills.values())
      await run()
    }
  }

  async function settleInOrder() {
    while (!stopped()) {
      const account = firstInOrder(aside.keys())
      const key = firstInOrder(queue)
      if (account !== undefined) {
        const fill = aside.get(account)
        aside.delete(account)
        await fill?.()
      } else if (key !== undefined) {
        queue.delete(key)
        await fetchFor(key)
      } else break
    }
    write()
  }

  return {
    seen: (sender) => seen(sender),
    backfill,
    picture: (service, account, id) => pathOf(everyone.get(keyOf(service, account, id))),
    pictureFor: (service, who) => pathOf(everyone.face(service, who)),

    async file(key, size = 72) {
      const person = everyone.get(key)
      if (!person?.has) return undefined
      return files.readBytes(pictureFile(person, size > 72 ? 144 : 72)) ?? undefined
    },

    get: everyone.get,
    list: everyone.list,

    settle() {
      return flow ? oneByOne(settleInOrder) : settle()
    },

    stop() {
      try {
        write()
      } finally {
        stopping.abort()
        clearTimeout(nudged)
        queue.clear()
        // With the registry stopped each ends at once.
        for (const fill of aside.values()) void fill()
        aside.clear()
      }
    },
  }
}

const keyOf = (service: string, account: string | undefined, id: string) =>
  `${service}:${account ?? ''}:${idOf({ id })}`

/** The door’s path of their picture; it changes whenever a new one may have come. */
function pathOf(person?: Person) {
  if (!person?.has) return undefined
  return `/people/picture/${encodeURIComponent(person.key)}?v=${(person.tried ?? 0).toString(36)}`
}

const firstInOrder = (keys: Iterable<string>) => [...keys].sort()[0]
