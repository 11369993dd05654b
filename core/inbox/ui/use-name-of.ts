import { useCallback } from 'react'
import { upperFirst } from '#packages/contracts'
import { useKnown } from '#packages/ui'

/** A service or workspace as the person calls it. */
export function useNameOf() {
  const here = useKnown()
  return useCallback(
    (id: string) =>
      [...(here?.extensions ?? []), ...(here?.connectors ?? [])].find((one) => one.id === id)
        ?.name ?? upperFirst(id),
    [here],
  )
}
