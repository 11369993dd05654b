import { useSyncExternalStore } from 'react'
import { changing } from '../api/changing.ts'
import { once } from './markdown/once.ts'
import { when } from './when.ts'

/** One for the page: a long chat tells hundreds of times. */
const clock = once(() => {
  const minute = changing(Date.now())
  setInterval(() => minute.set(Date.now()), 60_000)
  return minute
})

const onMinute = (look: () => void) => clock().onChange(look)

/** What `look` answers, looked at again each minute. Whoever asks is drawn again only when it changed. */
export function useEachMinute<Value extends string | number>(look: () => Value): Value {
  return useSyncExternalStore(onMinute, look, look)
}

/** A time in words that stay true while they stand there: “now” is soon over. */
export function When({ at }: { at: number }) {
  return useEachMinute(() => when(at))
}
