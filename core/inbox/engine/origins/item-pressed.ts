import { type Card, isRecord, missing, present, TessaryError } from '#packages/contracts'
import { PRESS, perEngine } from '#packages/engine'
import { changed, inbox } from '../bound.ts'
import { press } from '../press.ts'
import { serviceName } from '../shared.ts'
import { storyOf } from '../stories/story.ts'
import type { InboxItem, OriginView } from '../types.ts'
import { itemViewed, messageAt } from './item-viewed.ts'
import { forgetRead, keptRead, readNow } from './reads.ts'
import { shapedOf, shownStory } from './shaped-of.ts'

interface Pressed {
  card: Card
  view: OriginView | undefined
}

/** What is being done: pressed twice, a reply is still one mail. */
const underWay = perEngine(() => new Map<string, Promise<Pressed>>())

/**
 * Does what the person pressed on an item’s card: calls the function behind it, and marks the
 * conversation done when that ends it. `picked`: what they chose there. Throws 404 and 409.
 */
export async function itemPressed(id: string, name: string, picked?: unknown): Promise<Pressed> {
  const presses = underWay()
  const same = JSON.stringify([id, name, picked])
  const pressed =
    presses.get(same) ?? carryOut(id, name, picked).finally(() => presses.delete(same))
  presses.set(same, pressed)
  return pressed
}

async function carryOut(id: string, name: string, picked: unknown): Promise<Pressed> {
  const { e } = inbox()
  const item = messageAt(id)
  if (!item) throw missing('There is no such message.')
  const offered = (await pressesOf(item)) ?? {}
  const pressed = Object.hasOwn(offered, name) ? offered[name] : undefined
  if (!pressed) {
    throw new TessaryError(`${serviceName(item.service)} has no ${name} on this now.`, {
      fix: 'Open it again: it may have changed.',
      status: 409,
    })
  }

  const { account } = item
  const input = { ...plainFields(picked), ...pressed.input, ...present({ account }) }
  const card = await e.dispatch(pressed.fn, input, PRESS).finally(() => forgetRead(id))
  if (card.state === 'done' && pressed.ends) await markDone(item)
  changed()
  return { card, view: await itemViewed(id, true) }
}

/** What the card offers now. */
async function pressesOf(item: InboxItem) {
  const { e } = inbox()
  const story = shownStory(item)
  let read: unknown = null
  if (!e.flow) ({ read } = keptRead(item.id, e.store.now()) ?? (await readNow(item, story)))
  return shapedOf(item, story, read, e.store.now())?.presses
}

/** What was done before stays so when the person takes this back. */
async function markDone(item: InboxItem) {
  const waiting = storyOf(item).filter(({ mine, state }) => !mine && state !== 'done')
  if (waiting.length === 0) return
  await press('inbox.mark', { item: waiting.map(({ id }) => id), as: 'done' })
}

/** The window’s choices: texts, numbers, yes or no, and lists of texts. */
function plainFields(picked: unknown) {
  if (!isRecord(picked)) return {}
  return Object.fromEntries(Object.entries(picked).filter(([, value]) => isPlain(value)))
}

function isPlain(value: unknown) {
  if (Array.isArray(value)) return value.every((each) => typeof each === 'string')
  return ['string', 'number', 'boolean'].includes(typeof value)
}
