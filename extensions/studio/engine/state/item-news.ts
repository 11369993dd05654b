import { present } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { MANY_FILES_EVERY } from '../types/numbers.ts'

/**
 * How the window hears that items changed. It fetches them all again each time. So while hundreds are
 * read in it hears of them together, every so often and without an id.
 */
export const itemNews = perEngine((e) => {
  let waits = false
  let isMore = false

  const news = {
    /** Whether hundreds are read in. Who does that tells. */
    areMany: () => false,

    tell(id?: string) {
      if (waits) {
        isMore = true
        return
      }
      waits = news.areMany()
      e.events.emit({
        kind: 'app',
        app: 'studio',
        what: 'items',
        ...present({ id: waits ? undefined : id }),
      })
      if (waits) e.after(MANY_FILES_EVERY, 'studio: telling of items', tellMore)
    },
  }

  function tellMore() {
    waits = false
    if (isMore) news.tell()
    isMore = false
  }
  return news
})
