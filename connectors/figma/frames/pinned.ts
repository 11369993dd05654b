import { present } from '#packages/contracts'
import type { FigmaBox, FigmaComment } from '../client/api.ts'
import { client } from '../client/index.ts'

export interface PinnedComment {
  id: string
  text: string
  by: string
  at: number
  resolved: boolean
  /** The node that it is pinned to. */
  node?: string
  /** Its point on the canvas. */
  x?: number
  y?: number
  /** Its point on the node, from the node’s corner. */
  dx?: number
  dy?: number
}

/** A file’s comments without their replies. Knowing where pinned nodes sit takes a request more. */
export async function pinnedComments(
  key: string,
  { nodes }: { nodes: boolean },
): Promise<PinnedComment[]> {
  const comments = (await client.comments(key)).filter(({ parent_id }) => !parent_id)
  const ids = comments.flatMap(({ client_meta }) => client_meta?.node_id ?? [])
  const boxes = nodes && ids.length ? await client.boxes(key, [...new Set(ids)]) : undefined
  return comments.map((comment) => pinned(comment, boxes))
}

function pinned(comment: FigmaComment, boxes?: Map<string, FigmaBox>): PinnedComment {
  const { node_id: node, node_offset: offset, x, y } = comment.client_meta ?? {}
  const box = node === undefined ? undefined : boxes?.get(node)
  const point = box && offset ? { x: box.x + offset.x, y: box.y + offset.y } : { x, y }
  const isOnNode = node !== undefined && offset !== undefined
  return present({
    id: comment.id,
    text: comment.message,
    by: comment.user?.handle || 'Someone',
    at: Date.parse(comment.created_at),
    resolved: Boolean(comment.resolved_at),
    node,
    ...point,
    ...(isOnNode && { dx: offset.x, dy: offset.y }),
  })
}
