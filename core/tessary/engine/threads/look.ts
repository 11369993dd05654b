import type { Ask, Run } from '#packages/contracts'
import type { Session } from '#packages/sessions'
import type { FeatureState } from '../types/feature-state.ts'
import { threadNoting } from './noted-asks.ts'
import { runsByWhatTheyMade } from './runs-by-made.ts'

/** What one answer reads of sessions, runs and asks. Each is read once. */
export interface Look {
  session(id: string): Session | undefined
  runOf(id: string | undefined): Run | undefined
  /** The id of the thread that a run belongs to. */
  threadOfRun(run: Run): string | undefined
  threadOfAsk(ask: Ask): string | undefined
  /** With it the chats that wait for its work, the nearest first. */
  threadsOfAsk(ask: Ask): string[]
  /** The newest waiting ask of each thread. */
  waiting(): ReadonlyMap<string, Ask>
  /** The newest open run of each thread. */
  working(): ReadonlyMap<string, Run>
  /** The run that a thread is about. */
  mainRun(session: Session): Run | undefined
  /** A chat’s runs, one for each exchange, the oldest first. */
  chatRuns(id: string): Run[]
}

/** How far up its parents a run’s thread is looked for. */
const RUNS_UP = 12

export function lookAt(n: FeatureState): Look {
  const { sessions, runs, asks } = n.e
  const session = once((id: string) => sessions.get(id))
  const run = once((id: string) => runs.get(id))
  const runOf = (id: string | undefined) => (id === undefined ? undefined : run(id))
  const threads = once((id: string) => {
    let at = run(id)
    for (let up = 0; at && up < RUNS_UP; up++) {
      const thread = threadMadeBy(at) ?? (at.chat && session(at.chat)?.id)
      if (thread) return thread
      at = runOf(at.parent)
    }
    return undefined
  })

  /** The last of the sessions among what a run made. */
  function threadMadeBy({ made }: Run): string | undefined {
    const threads = made.flatMap(({ id, app }) => {
      const thread = id.startsWith(`${app}:`) ? session(id.slice(app.length + 1)) : undefined
      return thread?.app === app ? thread.id : []
    })
    return threads.at(-1)
  }

  function threadOfAsk(ask: Ask): string | undefined {
    const asking = runOf(ask.run)
    return (asking && threads(asking.id)) ?? threadNoting(n, ask)
  }

  function threadsOfAsk(ask: Ask): string[] {
    const own = threadOfAsk(ask)
    const ids = new Set(own === undefined ? [] : [own])
    let at = runOf(ask.run)
    for (let up = 0; at && up < RUNS_UP; up++) {
      const chat = at.chat === undefined ? undefined : session(at.chat)
      if (chat) ids.add(chat.id)
      at = runOf(at.parent)
    }
    return [...ids]
  }

  /** The last run without a parent under a chat’s id. */
  function lastRunIn(chat: string): Run | undefined {
    const [last] = runs.query<{ id: string }>(
      `select id from @t where chat = ? and ${ON_TOP} order by started desc, rowid desc limit 1`,
      chat,
    )
    return runOf(last?.id)
  }

  const runMaking = lazy(() => runsByWhatTheyMade(n))

  return {
    session,
    runOf,
    threadOfRun: ({ id }) => threads(id),
    threadOfAsk,
    threadsOfAsk,
    waiting: lazy(() => newestByThread(asks.waiting(), threadsOfAsk, ({ at }) => at)),
    working: lazy(() =>
      newestByThread(
        runs.open(),
        ({ id }) => threads(id) ?? [],
        ({ started }) => started,
      ),
    ),
    mainRun({ id, app, kind }) {
      const maker = kind === 'chat' ? undefined : runOf(runMaking()(`${app}:${id}`))
      return maker ?? lastRunIn(id)
    },
    chatRuns: (chat) =>
      runs
        .query<{ json: string }>(
          `select json from @t where chat = ? and ${ON_TOP} order by started, rowid`,
          chat,
        )
        .map(({ json }) => JSON.parse(json) as Run),
  }
}

/** The "+" keeps SQLite from reading every run without a parent to find those of one chat. */
export const ON_TOP = '+parent is null'

/** Reads each id once, also one that isn’t there. */
function once<Found>(read: (id: string) => Found): (id: string) => Found {
  const values = new Map<string, { value: Found }>()
  return (id) => {
    const entry = values.get(id) ?? { value: read(id) }
    values.set(id, entry)
    return entry.value
  }
}

function lazy<Value>(make: () => Value): () => Value {
  let result: { value: Value } | undefined
  return () => {
    result ??= { value: make() }
    return result.value
  }
}

function newestByThread<Item>(
  items: readonly Item[],
  threadsOf: (item: Item) => string | string[],
  timeOf: (item: Item) => number,
): Map<string, Item> {
  const newest = new Map<string, Item>()
  for (const item of items.toSorted((a, b) => timeOf(a) - timeOf(b))) {
    for (const thread of [threadsOf(item)].flat()) newest.set(thread, item)
  }
  return newest
}
