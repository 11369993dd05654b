import { useSyncExternalStore } from 'react'

const values = new Map<string, unknown>()
const changed = new EventTarget()

/** What Stage and Side both need while a design is open, such as the target that is shown. */
export function useShared<Value>(key: string): [Value | undefined, (value?: Value) => void] {
  const value = useSyncExternalStore(onChange, () => values.get(key)) as Value | undefined
  return [value, (next) => setShared(key, next)]
}

export function setShared(key: string, value: unknown) {
  if (value === undefined) values.delete(key)
  else values.set(key, value)
  changed.dispatchEvent(new Event('change'))
}

function onChange(hear: () => void) {
  changed.addEventListener('change', hear)
  return () => changed.removeEventListener('change', hear)
}
