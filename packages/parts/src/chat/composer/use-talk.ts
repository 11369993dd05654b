import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import type { Talk } from '#packages/agent/src/inside/types.ts'
import { type Problem, problemOf, TessaryError } from '#packages/contracts'
import { type ScreenCard, useReach } from '#packages/ui'
import type { AgentThread } from './agent-thread.ts'
import type { Picked } from './draft.ts'

/** An agent in an extension’s own process tells no events of its turns. */
const LOOK_MS = 700
/** How soon a turn that was just asked for is looked for. */
const BEGIN_MS = 150

/** The turns of an agent of a screen’s own, and what starts, steers and stops them. */
export function useTalk({ talk, send, input, session }: AgentThread) {
  const { read, call } = useReach()
  const client = useQueryClient()
  const path = `${talk}?session=${encodeURIComponent(session)}`
  const queryKey = ['view', path]
  /** What went wrong after the turn itself had ended well. */
  const [late, setLate] = useState<Problem>()
  const { data, error } = useQuery<Talk>({
    queryKey,
    queryFn: () => read<Talk>(path),
    meta: { hears: (event) => event.kind === 'run' && send.startsWith(`${event.app}.`) },
    refetchInterval: ({ state }) => (workingIn(state.data) ? LOOK_MS : false),
  })

  async function look(acts: { stop?: string; steer?: string } = {}): Promise<Talk> {
    const query = Object.entries(acts).map(([act, what]) => `&${act}=${encodeURIComponent(what)}`)
    const view = await read<Talk>(path + query.join(''))
    client.setQueryData(queryKey, view)
    return view
  }

  /** Ends as soon as the words stand in the thread: the turn goes on. */
  async function say(words: string, { model, effort }: Picked) {
    setLate(undefined)
    const before = await look()
    if (workingIn(before) && (await look({ steer: words })).steered) return
    const end = call(send, { ...input, session, text: words, model, effort })
      .then(failureIn)
      .catch((thrown: unknown) => ({ thrown }))
    for (;;) {
      const ended = await Promise.race([end, afterMs(BEGIN_MS)])
      const { turns } = await look()
      if (turns.length > before.turns.length) break
      if (ended?.thrown) throw ended.thrown
      if (ended) return
    }
    void end.then(async ({ thrown }) => {
      const { turns } = await look()
      // Else the thread tells it.
      if (thrown && turns.at(-1)?.state === 'done') setLate(problemOf(thrown))
    })
  }

  const working = workingIn(data)
  return {
    turns: data?.turns,
    problem: late ?? (error ? problemOf(error) : undefined),
    say,
    stop: working && (() => look({ stop: working.run })),
  }
}

function workingIn(talk: Talk | undefined) {
  return talk?.turns.findLast(({ state }) => state === 'working')
}

function failureIn({ state, summary, error }: ScreenCard): { thrown?: unknown } {
  return state === 'done' ? {} : { thrown: new TessaryError(error?.line ?? summary, error) }
}

function afterMs(ms: number): Promise<undefined> {
  return new Promise((over) => setTimeout(over, ms))
}
