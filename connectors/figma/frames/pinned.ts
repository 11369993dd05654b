import { type FigmaComment, present } from '#packages/contracts'
import type { FigmaBox, RawComment } from '../client/api.ts'
import { client } from '../client/index.ts'

/** A file’s comments without their replies. Knowing where pinned nodes sit takes a request more. */
export async function pinnedComments(
  key: string,
  { nodes }: { nodes: boolean },
): Promise<FigmaComment[]> {
  const comments = (await client.comments(key)).filter(({ parent_id }) => !parent_id)
  const ids = comments.flatMap(({ client_meta }) => client_meta?.node_id ?? [])
  const boxes = nodes && ids.length ? await client.boxes(key, [...new Set(ids)]) : undefined
  return comments.map((comment) => pinned(comment, boxes))
}

function pinned(comment: RawComment, boxes?: Map<string, FigmaBox>): FigmaComment {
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
