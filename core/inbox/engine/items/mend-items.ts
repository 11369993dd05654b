import { count, isRecord, present } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { DAMAGED, DAMAGED_ATTACHMENTS } from './order.ts'

/** One damaged item would keep all others from being shown: what it lacks becomes empty. */
export function mendItems() {
  const { e, items } = inbox()
  const damaged = items.sql<{ id: string; json: string }>(
    `select id, json from @t where ${DAMAGED}
     union select id, json from @t where ${DAMAGED_ATTACHMENTS}`,
  )
  if (damaged.length === 0) return
  items.batch(() => {
    for (const { id, json } of damaged) {
      const { service, thread, from, text, place, attachments, ...item } = JSON.parse(json)
      const sender = isRecord(from) ? from : { name: from }
      const carried = attachments === undefined || Array.isArray(attachments) ? attachments : []
      items.put({
        ...item,
        ...present({ attachments: carried }),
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
