import { useState } from 'react'
import type { Reading } from '#packages/ui'

/** A view that is read under a path that changes: the last one stays until the next is there. */
export function useLastRead<View>(reading: Reading<View>): Reading<View> {
  const { view } = reading
  const [last, setLast] = useState(() => view)
  if (view !== undefined && view !== last) setLast(() => view)
  return { ...reading, view: view ?? last }
}
