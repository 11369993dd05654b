import { useQuery } from '@tanstack/react-query'
import type { EngineEvent } from '#packages/contracts'
import { useReach } from '#packages/ui'
import type { ModelList } from './model-choice.ts'

/** Who can answer, read again when an account or a model comes or goes. */
export function useModels(on: boolean): ModelList | undefined {
  const { models } = useReach()
  const { data } = useQuery<ModelList>({
    queryKey: ['view', '/models/chat'],
    queryFn: models,
    enabled: on,
    meta: { hears: changesModels },
  })
  return data
}

function changesModels(event: EngineEvent): boolean {
  return event.kind === 'setup' || (event.kind === 'app' && event.app === 'models')
}
