import { useSyncExternalStore } from 'react'
import { changing } from '../../api/changing.ts'

/** The asks whose cards stand where their work does. */
const inPlace = changing<readonly string[]>([])

/** Tells that an ask’s card stands there, until the function that it answers is called. */
export function stands(id: string): () => void {
  inPlace.set([...inPlace.now(), id])
  return () => {
    const at = inPlace.now().indexOf(id)
    inPlace.set(inPlace.now().toSpliced(at, 1))
  }
}

export function useInPlace(): readonly string[] {
  return useSyncExternalStore(inPlace.onChange, inPlace.now)
}
