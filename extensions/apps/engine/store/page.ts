import { oneLine } from '#packages/contracts'
import { apps } from '../bound.ts'
import type { ExtensionPage, WorksItem } from '../types/store.ts'
import { extensionHere, installedHere, isOwn, neededBy } from './extensions-here.ts'
import { isHere } from './helpers-here.ts'
import { PAGES } from './pages.ts'
import { reachOf } from './reach-of.ts'

/** How many lines tell what one can ask it. */
const MOST_LINES = 8

/** Functions that begin a piece of work, which are told first. */
const STARTS_WORK = [
  'chat.start',
  'inbox.follow_up',
  'design.task',
  'code.change',
  'lab.task',
  'lab.train',
]

/** What an extension is for and may reach; undefined for an unknown one and the person’s own. */
export async function page(id: string): Promise<ExtensionPage | undefined> {
  const extension = extensionHere(id)
  if (!extension || isOwn(id)) return undefined

  const ours = !installedHere(id)
  const { about, works } = (ours && PAGES[id]) || { about: extension.what, works: [] }
  const connectors = neededBy(
    id,
    works.map((item) => item.id),
  ).map((need): WorksItem => ({ id: need, kind: 'connector', need: 'optional' }))

  return {
    id,
    about,
    can: linesToAsk(id),
    works: await Promise.all([...works, ...connectors].map(withState)),
    ours,
    reach: reachOf(id),
  }
}

async function withState(item: WorksItem): Promise<WorksItem> {
  if (item.kind !== 'helper') return item
  return { ...item, state: (await isHere(item.id)) ? 'ready' : 'not_installed' }
}

/** What one can ask it: what starts work, then its other actions, then its reads. */
function linesToAsk(id: string): string[] {
  const functions = apps().e.registry.list({ app: id, tier: ['action', 'read'] })
  const {
    first = [],
    action = [],
    read = [],
  } = Object.groupBy(functions, ({ name, tier }) => (STARTS_WORK.includes(name) ? 'first' : tier))
  return [...first, ...action, ...read].slice(0, MOST_LINES).map(({ says }) => oneLine(says))
}
