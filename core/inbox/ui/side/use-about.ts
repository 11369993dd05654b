import { useQuery, useQueryClient } from '@tanstack/react-query'
import { request, usePress } from '#packages/ui'

/** The chat about a message, once the person asked for it: Stage and Side share it. */
export function useAbout(item: string | undefined) {
  const client = useQueryClient()
  const queryKey = ['inbox about', item]
  const { data: chat } = useQuery<string | null>({
    queryKey,
    queryFn: () => null,
    enabled: false,
    gcTime: Number.POSITIVE_INFINITY,
  })
  const { press, busy, problem } = usePress()
  return {
    chat,
    busy,
    problem,
    ask: () =>
      press(async () => {
        const answer = await request<{ chat: string }>('POST', '/inbox/organize/ask', { item })
        client.setQueryData(queryKey, answer.chat)
      }),
    close: () => client.setQueryData(queryKey, null),
  }
}
