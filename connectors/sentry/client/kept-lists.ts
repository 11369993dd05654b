import { TessaryError } from '#packages/contracts'
import { type ConnectorKit, notConnected } from '#packages/engine'
import { all, apiFor, call } from './requests.ts'
import type { SentryOrg, SentryProject } from './types.ts'

const KEEP_MS = 600_000

interface KeptList<Row> {
  rows: Row[]
  /** When it was read, in milliseconds. */
  at: number
}

interface Kept {
  /** Whose lists they are: an account may be given another token or server. */
  of: string
  orgs?: KeptList<SentryOrg>
  projects?: KeptList<SentryProject>
}

/** The organizations and projects that each account sees, read at most every ten minutes. */
export function keptLists() {
  const memory = new WeakMap<ConnectorKit, Kept>()

  async function keptOf(kit: ConnectorKit): Promise<Kept> {
    const key = await kit.key()
    if (!key) throw notConnected(kit)
    const of = `${await apiFor(kit)} ${key}`
    const current = memory.get(kit)
    if (current?.of === of) return current
    const fresh = { of }
    memory.set(kit, fresh)
    return fresh
  }

  async function projects(kit: ConnectorKit): Promise<SentryProject[]> {
    const lists = await keptOf(kit)
    if (isFresh(lists.projects, kit)) return lists.projects.rows
    const rows = await all<SentryProject>(kit, 'projects/', 'your projects')
    lists.projects = { rows, at: kit.now() }
    return rows
  }

  async function orgs(kit: ConnectorKit): Promise<SentryOrg[]> {
    const lists = await keptOf(kit)
    if (isFresh(lists.orgs, kit)) return lists.orgs.rows
    const rows = await readOrgs(kit)
    lists.orgs = { rows, at: kit.now() }
    return rows
  }

  async function readOrgs(kit: ConnectorKit) {
    try {
      return await call<SentryOrg[]>(kit, 'organizations/', 'your organizations')
    } catch (error) {
      // A token may read projects alone, and each names its organization.
      if (!(error instanceof TessaryError) || error.status !== 403) throw error
      const readable = (await projects(kit)).map(({ organization }) => organization)
      return [...new Map(readable.map((org) => [org.slug, org])).values()]
    }
  }

  return { projects, orgs }
}

function isFresh<Row>(kept: KeptList<Row> | undefined, kit: ConnectorKit): kept is KeptList<Row> {
  return kept !== undefined && kit.now() - kept.at < KEEP_MS
}
