import { present } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { HOUSE_PROVIDER } from '#packages/models'
import type { Chats } from './chats/chats.ts'
import type { ChatSummary } from './chats/summaries.ts'
import type { ChatTiles } from './view/tiles.ts'
import { appHere } from './words/app-here.ts'
import { connectedServices } from './words/service-name.ts'

const RECENT = 6

/** The workspaces that chats hand work to. */
const WORKSPACES = ['design', 'code', 'studio', 'lab', 'threed', 'spaces']

const NO_TILES: ChatTiles = { tiles: [], more: 0, settled: false }

/** What the home screen shows: what can be used, the latest chats, and what money is left. */
export function home(
  e: Pick<Engine, 'known' | 'registry' | 'connected' | 'nameOf' | 'models'>,
  chats: Chats,
) {
  /** Of the chats shown last. A chat that rests keeps its tiles, so it isn’t opened again. */
  let lastTiles = new Map<string, { key: string; tiles: ChatTiles }>()

  function canUse() {
    const services = [
      ...connectedServices(e),
      { id: 'files', name: 'Your files' },
      { id: 'web', name: 'The web' },
    ]
    const workspaces = WORKSPACES.flatMap((workspace) => {
      const app = appHere(e, workspace)
      return app ? { id: app.id, name: app.name, workspace: true } : []
    })
    const ids = services.map(({ id }) => id)
    return [...services.filter(({ id }, at) => ids.indexOf(id) === at), ...workspaces]
  }

  async function recentTiles(summary: ChatSummary) {
    const { id, at, state, busy } = summary
    const key = `${at}:${state}:${busy ? 1 : 0}`
    const before = lastTiles.get(id)
    if (before?.key === key) return { id, key, tiles: before.tiles, rests: true }
    const chat = chats.get(id)
    const tiles = chat ? await chats.tiles(chat).catch(() => NO_TILES) : NO_TILES
    return { id, key, tiles, rests: tiles.settled && state === 'done' && !busy }
  }

  return async () => {
    const unpinned = chats.list().filter(({ archived, pinned }) => !archived && !pinned)
    const recent = unpinned.slice(0, RECENT)
    const [balance, ...read] = await Promise.all([
      balanceOf(e),
      ...recent.map((summary) => recentTiles(summary)),
    ])
    lastTiles = new Map(
      read.flatMap(({ id, key, tiles, rests }) => (rests ? [[id, { key, tiles }]] : [])),
    )
    return {
      balance: balance ?? 0,
      ...(balance === undefined && { untold: true }),
      canUse: canUse(),
      recent: recent.map((summary, at) => {
        const { tiles, more } = read[at]?.tiles ?? NO_TILES
        return present({
          ...summary,
          tiles: tiles.length > 0 ? tiles : undefined,
          more: more > 0 ? more : undefined,
        })
      }),
    }
  }
}

/** OpenRouter’s balance in US dollars; undefined when it can’t be told. */
async function balanceOf({ models }: Pick<Engine, 'models'>) {
  try {
    return await models.providers.balance(HOUSE_PROVIDER)
  } catch {
    return undefined
  }
}
