import { count, isRecord } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { DAMAGED } from './order.ts'

/** One damaged item would keep all others from being shown: the words that it lacks become empty. */
export function mendItems() {
  const { e, items } = inbox()
  const damaged = items.sql<{ id: string; json: string }>(
    `select id, json from @t where ${DAMAGED}`,
  )
  if (damaged.length === 0) return
  items.batch(() => {
    for (const { id, json } of damaged) {
      const { service, thread, from, text, place, ...item } = JSON.parse(json)
      const sender = isRecord(from) ? from : { name: from }
      items.put({
        ...item,
        id,
        service: textOrEmpty(service),
        thread: textOrEmpty(thread),
        from: { ...sender, name: textOrEmpty(sender.name) },
        text: textOrEmpty(text),
        place: textOrEmpty(place),
      })
    }
  })
  e.log(`inbox: ${count(damaged.length, 'damaged item')} mended`)
}

function textOrEmpty(value: unknown) {
  return typeof value === 'string' ? value : ''
}
