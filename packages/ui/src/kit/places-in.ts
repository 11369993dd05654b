/** The pages of Settings that failures name, by what follows `#/settings/`. */
const PAGES: Readonly<Record<string, string>> = {
  Accounts: 'accounts',
  General: 'general',
  Models: 'models',
  'Asking first': 'asking',
  Spending: 'spending',
  Apps: 'installed',
}

/** Where the press for it stands. */
const MONEY = 'Add money with OpenRouter'
const MONEY_PLACE = '#/models/month'

/** Not the computer’s own settings, nor those of a service that go on: “Settings › Apps › Develop”. */
const NAMED = new RegExp(
  `(?<!System )(Settings › (${Object.keys(PAGES).join('|')})(?: › Defaults)?)(?! ›|\\w)|${MONEY}`,
)

interface Piece {
  words: string
  /** Where the words lead. */
  to?: string
}

/** A text in pieces, of which those that name a page lead there. */
export function placesIn(text: string): Piece[] {
  const place = NAMED.exec(text)
  if (!place) return text ? [{ words: text }] : []
  const [words, , page] = place
  const end = place.index + words.length
  const before = text.slice(0, place.index)
  return [
    ...(before ? [{ words: before }] : []),
    { words, to: page ? `#/settings/${PAGES[page]}` : MONEY_PLACE },
    ...placesIn(text.slice(end)),
  ]
}
