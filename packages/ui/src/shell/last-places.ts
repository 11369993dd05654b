import { useEffect, useSyncExternalStore } from 'react'
import { inTurn } from '#packages/contracts'
import type { Places } from '#packages/engine'
import { changing } from '../api/changing.ts'
import { read, request } from '../api/door.ts'
import { addressOf, type Place, placeOf } from '../api/place.ts'

const START = '#/chat'

const places = changing<Places | undefined>(undefined)
const write = inTurn()

/**
 * Where the person was last, by workspace; undefined until it was read. An address that names no
 * place leads to the last of all.
 */
export function useLastPlaces({ id, route }: Place): Places['last'] | undefined {
  const here = useSyncExternalStore(places.onChange, places.now)

  useEffect(() => {
    read<Places>('/places').then(places.set, () => places.set({ at: null, last: {} }))
  }, [])

  useEffect(() => {
    if (!here) return
    if (!id) return location.replace(here.at && placeOf(here.at).id ? here.at : START)
    const at = addressOf({ id, route })
    if (here.at === at && here.last[id] === at) return
    places.set({ at, last: { ...here.last, [id]: at } })
    void write(() => keepPlace(id, at))
  }, [here, id, route])

  return here?.last
}

/** Another window may have been elsewhere meanwhile. */
async function keepPlace(id: string, at: string) {
  try {
    const { last } = await read<Places>('/places')
    await request('PUT', '/places', { at, last: { ...last, [id]: at } })
  } catch {
    // The next move is kept, or the one after it.
  }
}
