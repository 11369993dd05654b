import { useKnown } from '#packages/ui'

/** Those of some ids that stand for a service, helper or maker with a name and a mark. */
export function useServices(ids: readonly string[]): { id: string; name: string }[] {
  const here = useKnown()
  return ids.flatMap((id) => {
    const name = here?.connectors.find((one) => one.id === id)?.name ?? here?.logos[id]?.name
    return name ? { id, name } : []
  })
}
