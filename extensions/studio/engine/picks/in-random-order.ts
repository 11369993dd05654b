import { Ids } from '#packages/store'

/** Shuffles only as far as it is asked: of fifty thousand a few are taken. */
export function* inRandomOrder<Item>(items: readonly Item[]): Generator<Item, undefined> {
  const remaining = [...items]
  for (let end = remaining.length; end > 0; end--) {
    const at = Math.floor(Ids.chance() * end)
    const [item, last] = [remaining[at], remaining[end - 1]] as [Item, Item]
    remaining[at] = last
    yield item
  }
}
