import { present, problemOf } from '#packages/contracts'
import { type DeclaredEvent, type Person, perEngine } from '#packages/engine'
import { inbox } from '../../bound.ts'
import { connectorOf } from '../../shared.ts'
import { messageBefore, storyHead, storyKey, storyOf } from '../../stories/story.ts'
import type { InboxItem } from '../../types.ts'

type Raises = NonNullable<DeclaredEvent['raises']>

/**
 * What an event’s own test says of an item; undefined when it isn’t the event. `read` is what its
 * origin said: left out nobody asked, null there is nothing.
 */
export function ownValues(raises: Raises, item: InboxItem, read?: unknown) {
  return orNothing(item, () => raises(itemForTests(item), ownerOf(item), read))
}

/** The same by the item alone, for lists of thousands: its conversation isn’t read. */
export function ownValuesAlone(raises: Raises, item: InboxItem, read?: null) {
  return orNothing(item, () => raises(itemForTests(item, { others: () => [] }), undefined, read))
}

/** One odd message must not keep the others from starting anything. */
function orNothing({ service }: InboxItem, test: () => ReturnType<Raises>) {
  try {
    return test()
  } catch (error) {
    inbox().e.log(`inbox: which event a message on ${service} is can’t be told`, problemOf(error))
    return undefined
  }
}

/** The item as its connector knows it. What its conversation tells is read when it is asked for. */
function itemForTests(item: InboxItem, { others = () => othersOf(item) } = {}) {
  const { id, ref, service, thread, story, from, text, subject, place, at, link, kind } = item
  const { people, over, mine, bot, attachments, facts } = item
  return {
    ...present({ id, ref, service, thread, story, from, text, subject, place, at, link, kind }),
    ...present({ people, over, mine, bot, attachments, facts }),
    others,
    get opens() {
      return opensStory(item)
    },
    get after() {
      return messageBefore(item)?.at
    },
  }
}

function othersOf(item: InboxItem) {
  return storyOf(item)
    .filter(({ id }) => id !== item.id)
    .map(({ id, ref, from, at, link, mine }) => present({ id, ref, from, at, link, mine }))
}

/** It is flagged so, or nothing older of its conversation is kept. */
export function opensStory(item: InboxItem): boolean {
  return item.opens ?? (!storyKey(item) || storyHead(item)?.id === item.id)
}

/** Whose account the item came to. */
function ownerOf({ service, account = '' }: InboxItem) {
  const services = [service, connectorOf(service)]
  const owner = owners().find((one) => one.account === account && services.includes(one.service))
  return owner && present({ id: owner.id, name: owner.name, handle: owner.handle })
}

/** Thousands of messages are asked about in a row, and thousands of people are known. */
const OWNERS_MS = 1_000

const ownersRead = perEngine<{ at: number; owners: Person[] }>(() => ({ at: 0, owners: [] }))

function owners(): Person[] {
  const { people, store } = inbox().e
  const read = ownersRead()
  if (Math.abs(store.now() - read.at) > OWNERS_MS) {
    read.at = store.now()
    read.owners = people.list().filter(({ owner }) => owner)
  }
  return read.owners
}
