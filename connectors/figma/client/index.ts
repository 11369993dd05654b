import { TessaryError } from '#packages/contracts'
import {
  answer,
  type ConnectorKit,
  defineClient,
  notConnected,
  offline,
  reach,
  stoppedTaking,
} from '#packages/engine'
import {
  API,
  type FigmaBox,
  type FigmaFile,
  type FigmaNode,
  type FigmaUser,
  type RawComment,
} from './api.ts'
import { batchesOf, picturesPath } from './batches.ts'
import { type FileView, fileView } from './file-view.ts'

/** Pages, what lies on them, and what lies in sections. */
const DEPTH = 3
const FILE_MS = 120_000
const PICTURES_MS = 180_000
const MOST_BOXES = 50

/** Figma as the account in hand reads it. `key` is a file’s. */
export const client = defineClient({
  key: 'connector.figma',
  make(kit) {
    const identities = new WeakMap<ConnectorKit, string>()

    async function get<Body>(path: string, options: { timeout?: number } = {}): Promise<Body> {
      const using = kit()
      const token = await using.key()
      if (!token) throw notConnected(using)
      const headers = { 'x-figma-token': token }
      const response = await reach(using, `${API}${path}`, { ...options, headers })
      if (response.status === 400) throw await turnedDown(response)
      if (await isKeyGone(response)) throw stoppedTaking(using)
      return answer<Body>(using, response, 'That file')
    }

    return {
      /** The account in one line, for Settings. */
      async identity(): Promise<string> {
        const using = kit()
        const cached = identities.get(using)
        if (cached) return cached
        const { email, handle } = await get<FigmaUser>('/v1/me')
        const line = [email, handle].filter(Boolean).join(' · ') || 'Figma'
        identities.set(using, line)
        return line
      },

      async file(key: string): Promise<FileView> {
        const path = `/v1/files/${key}?depth=${DEPTH}`
        return fileView(await get<FigmaFile>(path, { timeout: FILE_MS }))
      },

      /** Where Figma put the picture of each node, null where it made none. */
      async pictures(key: string, ids: string[], scale: number) {
        const urls = new Map<string, string | null>()
        const batches = batchesOf(key, ids, scale)
        for (const batch of batches) {
          const { images } = await get<{ images?: Record<string, string | null> }>(
            picturesPath(key, batch, scale),
            { timeout: PICTURES_MS },
          )
          for (const id of batch) urls.set(id, images?.[id] ?? null)
        }
        return { urls, calls: batches.length }
      },

      /** A picture’s bytes by its link, which needs no key; undefined when it isn’t there. */
      async picture(url: string): Promise<Uint8Array | undefined> {
        const response = await reach(kit(), url)
        if (!response.ok) return undefined
        return response.bytes().catch(() => {
          throw offline(kit(), 'a picture broke off')
        })
      },

      async comments(key: string): Promise<RawComment[]> {
        const { comments } = await get<{ comments?: RawComment[] }>(`/v1/files/${key}/comments`)
        return comments ?? []
      },

      /** Where nodes sit on the canvas; of many nodes, the first ones. */
      async boxes(key: string, ids: string[]): Promise<Map<string, FigmaBox>> {
        const query = encodeURIComponent(ids.slice(0, MOST_BOXES).join(','))
        const { nodes } = await get<{ nodes?: Record<string, { document: FigmaNode } | null> }>(
          `/v1/files/${key}/nodes?ids=${query}&depth=0`,
        )
        return new Map(
          Object.entries(nodes ?? {}).flatMap(([id, node]): [string, FigmaBox][] => {
            const box = node?.document.absoluteBoundingBox
            return box ? [[id, box]] : []
          }),
        )
      },
    }
  },
})

/** Figma says it with the status of a file that the key may not see. */
async function isKeyGone(response: Response): Promise<boolean> {
  if (response.status !== 403) return false
  const { err } = await response
    .clone()
    .json()
    .catch(() => ({}))
  return err === 'Token expired' || err === 'Invalid token'
}

async function turnedDown(response: Response): Promise<TessaryError> {
  const { err, message } = await response.json().catch(() => ({}))
  const reason = err || message
  return new TessaryError(`Figma turned that down${reason ? `: ${reason}` : '.'}`, {
    fix: 'Ask again in a moment.',
    status: 400,
  })
}
