import { useEffect, useSyncExternalStore } from 'react'
import { go } from '../api/place.ts'
import { bridge } from './bridge.ts'

/** Where a link to a person is opened. */
const PLACE = '#/tessary/add'

let gotLink = ''
const listeners = new Set<() => void>()

/** A link that a browser or a message gave to the desktop app: "" when none waits to be read. */
export function useGotLink(): string {
  return useSyncExternalStore(listen, () => gotLink)
}

/** Once it is read: it is for one reader, and holds a secret. */
export const dropGotLink = () => keep('')

/** Leads to where such a link is opened, now and whenever one comes. */
export function useLinksHere() {
  useEffect(() => {
    void take()
    bridge.onLinkWaiting?.(() => void take())
  }, [])
}

async function take() {
  const link = await bridge.takeLink?.()
  if (!link) return
  keep(link)
  go(PLACE)
}

function keep(link: string) {
  gotLink = link
  for (const listener of listeners) listener()
}

function listen(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
