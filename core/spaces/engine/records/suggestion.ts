import { count, inWords, type Thing } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { changed, spaces } from '../bound.ts'
import type { SpaceList, Suggestion } from '../types.ts'
import { nameIn } from './name-in.ts'
import { tally } from './tally.ts'

const HOUR = 3_600_000

/** How far back it looks. */
const WINDOW = 30 * 24 * HOUR
const LOOKED_AT = 5_000

/** A name comes up in so many things, of so many apps. */
const FEWEST_THINGS = 3
const FEWEST_APPS = 2

const DISMISSED = 'dismissed'

/** What the kinds of things are called in the reason. */
const WORDS = new Map(
  Object.entries<[one: string, many: string]>({
    chat: ['chat', 'chats'],
    message: ['message', 'messages'],
    image: ['picture', 'pictures'],
    video: ['video', 'videos'],
    sound: ['sound', 'sounds'],
    page: ['page', 'pages'],
    project: ['project', 'projects'],
    change: ['change', 'changes'],
    dashboard: ['dashboard', 'dashboards'],
    chart: ['chart', 'charts'],
    table: ['table', 'tables'],
    dataset: ['data file', 'data files'],
    flow: ['flow', 'flows'],
    file: ['saved file', 'saved files'],
    text: ['note', 'notes'],
    model: ['model', 'models'],
    card: ['card', 'cards'],
  }),
)

interface NameGroup {
  /** As the newest title writes it. */
  name: string
  /** Newest first. */
  things: Pick<Thing, 'id' | 'app' | 'kind'>[]
}

/**
 * The names in recent titles, by their lower case. Thousands of titles are read for it, so it is
 * kept until a thing changes, or for an hour: things also grow too old for it.
 */
const recentNames = perEngine((e) => {
  let latest: { at: number; names: Map<string, NameGroup> } | undefined
  const stop = e.events.subscribe(({ events }) => {
    // A reset, after which there are no things, tells “setup” alone.
    if (events.some(({ kind }) => kind === 'thing' || kind === 'setup')) latest = undefined
  })
  e.onClose(stop)
  return () => {
    // What changed a moment ago may not have been told yet.
    e.events.flush()
    const now = e.store.now()
    if (!latest || now - latest.at > HOUR) {
      latest = { at: now, names: namesIn(e.things.recent(now - WINDOW, LOOKED_AT)) }
    }
    return latest.names
  }
})

/** A name that keeps coming up in the titles of the person’s things. */
export function suggested(): Suggestion | undefined {
  const names = spaces().e.spaces.names()
  const unavailable = new Set([...names.map(({ name }) => name.toLowerCase()), ...dismissed()])
  const [best] = [...recentNames()()]
    .flatMap(([key, group]) => (unavailable.has(key) || !comesUpOften(group) ? [] : group))
    .sort(
      (one, other) => other.things.length - one.things.length || one.name.localeCompare(other.name),
    )
  if (!best) return undefined

  const { name, things } = best
  const apps = tally(things.map(({ app }) => app))
  return {
    name,
    why: `${kindsInWords(things)} mention it`,
    count: things.length,
    lots: apps
      .map(({ word, count }) => ({ key: `app:${word}`, count }))
      .sort((one, other) => (one.key < other.key ? -1 : 1)),
    ids: things.map(({ id }) => id),
  }
}

/** The same as lists show it. */
export function suggestion(): SpaceList['suggestion'] {
  const { ids: _, ...shown } = suggested() ?? {}
  return 'name' in shown ? shown : null
}

/** Never suggests the name again. */
export function dismiss(name: string): void {
  spaces().state.set(DISMISSED, [...new Set([...dismissed(), name.toLowerCase()])])
  changed()
}

function dismissed() {
  return spaces().state.get<string[]>(DISMISSED, [])
}

function namesIn(things: Thing[]): Map<string, NameGroup> {
  const names = new Map<string, NameGroup>()
  for (const { id, app, kind, title } of things) {
    const name = nameIn(title)
    if (!name) continue
    const key = name.toLowerCase()
    const group = names.get(key) ?? { name, things: [] }
    group.things.push({ id, app, kind })
    names.set(key, group)
  }
  return names
}

function comesUpOften({ things }: NameGroup) {
  return things.length >= FEWEST_THINGS && new Set(things.map(({ app }) => app)).size >= FEWEST_APPS
}

function kindsInWords(things: Pick<Thing, 'kind'>[]) {
  const kinds = tally(things.map(({ kind }) => kind)).map(({ word, count: n }) => {
    const [one = word, many] = WORDS.get(word) ?? []
    return count(n, one, many)
  })
  return inWords(kinds)
}
