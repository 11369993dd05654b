import {
  badInput,
  type Caller,
  type Card,
  cardOrThrow,
  isRecord,
  present,
} from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { ownDir } from '../places/folders.ts'
import { cardThing, pinnedIn } from '../places/pinned.ts'
import { pileOf } from '../places/place-records.ts'
import { recordOf } from '../places/records.ts'
import { mark } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import type { CardInSpace } from '../types/keep.ts'
import type { PinnedCard } from '../types/places.ts'
import { cardAt } from './card-at.ts'

/** Has a space claim card `n` of an experiment, as this caller. */
export async function pinCard(
  experiment: string,
  n: number,
  space: string,
  caller: Caller,
): Promise<CardInSpace> {
  const { e, root, log, now } = lab()
  const { pile, card, title } = cardAt(experiment, n)
  if (card.kind === 'box') throw badInput('A box is a record of a press, not a card to pin.')

  const entryIn = (place: string): PinnedCard =>
    pinnedIn(place).find((pin) => pin.n === n) ?? {
      n,
      title,
      kind: card.kind,
      at: now(),
      spaces: [],
    }
  const thing = e.things.add(cardThing(experiment, entryIn(pile)))
  let claim: Card
  try {
    const call = e.dispatch('spaces.claim', { space, things: [thing.id] }, caller)
    claim = accepted(await call.catch(cardOrThrow))
  } catch (error) {
    // Only a pinned card is a thing.
    if (!pinnedIn(pileOf(root, experiment)).some((pin) => pin.n === n)) {
      await e.things.remove(thing.id)
    }
    throw error
  }

  // The place may have another name by now, and the card another pin.
  const place = pileOf(root, experiment)
  const entry = entryIn(place)
  const id = isRecord(claim.data) && typeof claim.data.space === 'string' ? claim.data.space : space
  const pins = [
    ...pinnedIn(place).filter((pin) => pin.n !== n),
    { ...entry, spaces: [...new Set([...entry.spaces, id])] },
  ]
  const own = diskFiles(ownDir(recordOf(place)))
  own.writeJson(
    'pinned.json',
    pins.sort((one, other) => one.n - other.n),
  )
  // Another space may have refused the card meanwhile, which removes the thing.
  e.things.add(cardThing(experiment, entry))
  const line = `Pinned “${title}” to ${spaceName(claim, thing.title) ?? space}`
  mark(experiment, 'lab.line', line, { pinned: { n, space: id } })
  log(`lab: ${experiment}: ${line}`)
  return { thing: thing.id, space: id, line, open: claim.open ?? `#/spaces/${id}` }
}

function accepted(claim: Card): Card {
  if (claim.state !== 'failed') return claim
  const { line = claim.summary, fix } = claim.error ?? {}
  throw badInput(line || 'Spaces didn’t take it.', present({ fix }))
}

/** The name that ends "Added “<title>” to <name>". Both may hold " to ". */
function spaceName({ summary }: Card, title: string): string | undefined {
  const words = `“${title}” to `
  const at = summary.indexOf(words)
  if (at >= 0) return summary.slice(at + words.length)
  return / to (.+)$/.exec(summary)?.[1]
}
