import { turnExperiment } from '../asks/turn-of-call.ts'
import { isSideKey } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'

/** The experiments in which an ask waits: of their turn, or shown in their thread. */
export function waitingExperiments(): Set<string> {
  const asks = lab()
    .e.asks.waiting()
    .filter(({ app }) => app === 'lab')
  if (asks.length === 0) return new Set()
  const ofTurns = asks.flatMap(
    ({ run }) => (run && turnExperiment({ caller: { origin: 'app', run } })) ?? [],
  )
  return new Set([...ofTurns, ...threadsOf(asks.map(({ id }) => id))])
}

/** The experiments whose threads hold these asks. */
function threadsOf(asks: string[]): string[] {
  const rows = lab().e.sessions.entries.sql<{ session: string }>(
    `select distinct session from @t
     where json_extract(json, '$.call.name') in ('lab.box', 'lab.ask', 'lab.key')
     and json_extract(json, '$.call.args.ask') in (select value from json_each(?))`,
    JSON.stringify(asks),
  )
  return rows.flatMap(({ session }) => {
    const [, key = ''] = /^lab-(.+)$/s.exec(session) ?? []
    return key && !isSideKey(key) ? key : []
  })
}
