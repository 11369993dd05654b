import { count, type FunctionResult } from '#packages/contracts'
import type { Section, Takes } from '#packages/models'
import { platformWords } from '#packages/os'
import { refused } from '../refused.ts'
import type { LibraryCard, LibraryView } from '../types.ts'
import { libraryView } from '../views/library-view.ts'

/** Where models run, as the library is asked by it. */
interface Place {
  words: string
  runs(card: LibraryCard): boolean
}

/** What the places that are no provider are called, the name to offer first. */
const PLACES = {
  mac: ['mac', 'this mac', 'computer', 'this computer', 'here', 'local'],
  plan: ['plan', 'your plan', 'on your plan', 'subscription'],
  nothing: ['nothing', 'none', 'gone'],
}

/** The library’s models, by where they run, what they make and what they take. */
export async function listModels(asked: {
  provider?: string
  section?: Section
  can?: Takes
}): Promise<FunctionResult> {
  const { provider, section, can } = asked
  const view = await libraryView()
  const place = provider?.trim() ? placeOf(provider.trim(), view) : undefined
  const cards = view.models
    .filter((card) => !section || card.section === section)
    .filter((card) => !can || card.takes.includes(can))
    .filter((card) => !place || place.runs(card))
  const where = `${section ? ` in ${section}` : ''}${place?.words ?? ''}`
  return { summary: `${count(cards.length, 'model')}${where}`, data: cards }
}

function placeOf(said: string, { places, models }: LibraryView): Place {
  const word = said.toLowerCase()
  const isIt = ({ id, name }: { id: string; name: string }) =>
    id === word || name.toLowerCase() === word
  const ofKind = (kind: string) => (card: LibraryCard) =>
    card.badges.some((badge) => badge.kind === kind)

  if (PLACES.mac.includes(word)) {
    return { words: ` on this ${platformWords().computer}`, runs: ofKind('mac') }
  }
  if (PLACES.plan.includes(word)) return { words: ' on your plan', runs: ofKind('plan') }
  if (PLACES.nothing.includes(word)) {
    return { words: ' that nothing runs now', runs: ({ gone }) => gone !== undefined }
  }
  const providers = places.filter(({ kind }) => kind === 'provider')
  const provider = providers.find(isIt) ?? models.flatMap(({ badges }) => badges).find(isIt)
  if (provider) {
    const { id, name } = provider
    return { words: ` on ${name}`, runs: ({ badges }) => badges.some((badge) => badge.id === id) }
  }
  const names = [...providers.map(({ name }) => name), ...Object.keys(PLACES)].join(', ')
  throw refused(
    `No provider called “${said}” is connected.`,
    `Name one of: ${names}. Settings › Accounts connects more.`,
  )
}
