import { present } from '#packages/contracts'
import { library } from '../library/library.ts'
import type { ItemView } from '../types/view.ts'
import { bytesOf } from '../views/adding.ts'
import { itemView, viewContext } from '../views/item-view.ts'

interface PlaceView {
  items: (ItemView & { shelf?: string })[]
  bytes: number
}

/** What lies in the Trash or on the Stash; null for any other place. */
export function placeView(place: string): PlaceView | null {
  if (place !== 'trash' && place !== 'stash') return null
  const items = library()
    .list()
    .filter(({ state, kind }) => state === place && kind !== 'dataset')
  const context = viewContext()
  return {
    items: items.map((item) => present({ ...itemView(item, context), shelf: item.shelf })),
    bytes: bytesOf(items),
  }
}
