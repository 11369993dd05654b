import { useEffect, useRef } from 'react'
import { read, useRead } from '#packages/ui'
import type { ItemView, OriginView } from '../engine/types.ts'
import { changesInbox } from './views.ts'

/**
 * A message with what was done with it; null when it isn’t there any more. It isn’t opened by that.
 */
export function useItem(id: string) {
  return useRead<ItemView | null>(
    `${pathOfItem(id)}?look=1`,
    (event) => changesInbox(event) || event.kind === 'task',
  )
}

export function pathOfItem(id: string): string {
  return `/inbox/items/${encodeURIComponent(id)}`
}

/** A message as its service shows it: first what was kept, then what the service says now. */
export function useOrigin(id: string | undefined) {
  const path = id && `/inbox/organize/items/${encodeURIComponent(id)}/view`
  const reading = useRead<OriginView>(path, changesInbox)
  const { view, show } = reading
  const readAnew = useRef<string>(undefined)
  const isOld =
    view?.refreshing || (view?.readAt !== undefined && Date.now() - view.readAt > 60_000)

  useEffect(() => {
    if (!path || !isOld || readAnew.current === path) return
    readAnew.current = path
    // What was kept stays on screen when the service doesn’t answer.
    read<OriginView>(`${path}/fresh`).then(show, () => {})
  }, [path, isOld, show])

  return { ...reading, fresh: async () => path && show(await read<OriginView>(`${path}/fresh`)) }
}
