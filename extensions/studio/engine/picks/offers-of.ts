import type { LibraryItem } from '../types/item.ts'
import { type Print, printOf } from './print.ts'

/** An item that the feed may show, and what it looks like. */
export interface Offer {
  id: string
  print: Print
}

/** What an item looks like that was liked or passed over, and how much. */
export interface WeighedPrint {
  print: Print
  w: number
}

/** Without those of which nobody knows what they look like. */
export function offersOf(items: readonly LibraryItem[]): Offer[] {
  const offers: Offer[] = []
  for (const item of items) {
    const print = printOf(item)
    if (print) offers.push({ id: item.id, print })
  }
  return offers
}
