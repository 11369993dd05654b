import { perEngine } from '#packages/engine'
import type { LibraryItem } from '../types/item.ts'
import { itemView, parentOf, type ViewContext } from './item-view.ts'

/** An item’s view as JSON, with all besides the item that it was made from. */
interface ItemText {
  text: string
  parent: LibraryItem | undefined
  copies: ReturnType<ViewContext['duplicates']['get']>
  montages: number
}

/** A changed item is another object, and the text of the one before goes with it. */
const itemTexts = perEngine(() => new WeakMap<LibraryItem, ItemText>())

/** The items’ views as JSON. Each is written again only when something in it changed. */
export function textsOf(items: LibraryItem[], context: ViewContext): string[] {
  const texts = itemTexts()
  return items.map((item) => viewAsJson(item, context, texts))
}

function viewAsJson(
  item: LibraryItem,
  context: ViewContext,
  texts: WeakMap<LibraryItem, ItemText>,
): string {
  const parent = parentOf(item)
  const copies = context.duplicates.get(item.id)
  const montages = context.montages.get(item.id) ?? 0
  const before = texts.get(item)
  if (
    before &&
    before.parent === parent &&
    before.montages === montages &&
    areSameCopies(before.copies, copies)
  ) {
    return before.text
  }
  const text = inAscii(JSON.stringify(itemView(item, context)))
  texts.set(item, { text, parent, copies, montages })
  return text
}

function areSameCopies(one: ItemText['copies'], other: ItemText['copies']): boolean {
  return (
    one === other ||
    (one?.group === other?.group && one?.size === other?.size && one?.best === other?.best)
  )
}

/**
 * A single “ anywhere makes a text of 18 MB twice as long in memory, and slow to send. Its own text stays
 * that long when it is escaped, until it is read anew.
 */
function inAscii(json: string): string {
  const escaped = json.replace(
    /[^\0-\x7f]/g,
    (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )
  return escaped === json ? json : Buffer.from(escaped, 'latin1').toString('latin1')
}
