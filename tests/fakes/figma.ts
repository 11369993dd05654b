import { Hono } from 'hono'

interface Node {
  id: string
  name?: string
  type?: string
  visible?: boolean
  /** Its x, y, width and height on the canvas. */
  box?: [number, number, number, number]
  children?: Node[]
}

/**
 * Figma for one account, as its API answers: a single file with these pages and comments, whatever
 * its key. Pictures of the nodes in `undrawn` are never made.
 *
 *     const figma = playedFigma({ pages: [{ id: '0:1', children: [{ id: '1:2', name: 'Home' }] }] })
 *     const { call } = await testConnector(t, FOLDER, { service: figma.fetch })
 */
export function playedFigma({
  pages = [],
  comments = [],
  undrawn = [],
}: {
  pages?: Node[]
  comments?: object[]
  undrawn?: string[]
} = {}) {
  const app = new Hono()
  const nodes = new Map(pages.flatMap(nodesIn).map((node) => [node.id, node]))

  app.get('/pictures/:id', (c) => c.body(`PNG of ${c.req.param('id')}`))
  app.use(async (c, next) => {
    if (!c.req.header('x-figma-token')) return c.json({ status: 403, err: 'Invalid token' }, 403)
    return next()
  })
  app.get('/v1/me', (c) => c.json({ id: '1', handle: 'Ada', email: 'ada@example.com' }))
  app.get('/v1/files/:key', (c) =>
    c.json({
      name: 'Shop',
      lastModified: '2026-01-02T03:04:05Z',
      document: { id: '0:0', name: 'Document', type: 'DOCUMENT', children: pages.map(answered) },
    }),
  )
  app.get('/v1/files/:key/comments', (c) => c.json({ comments }))
  app.get('/v1/files/:key/nodes', (c) =>
    c.json({
      nodes: Object.fromEntries(
        idsIn(c.req.query('ids')).map((id) => {
          const node = nodes.get(id)
          return [id, node ? { document: answered({ ...node, children: [] }) } : null]
        }),
      ),
    }),
  )
  app.get('/v1/images/:key', (c) =>
    c.json({
      err: null,
      images: Object.fromEntries(
        idsIn(c.req.query('ids')).map((id) => [
          id,
          undrawn.includes(id) ? null : `https://pictures.example/pictures/${id}`,
        ]),
      ),
    }),
  )

  return { fetch: (request: Request) => app.fetch(request) }
}

function answered({ box, children = [], ...node }: Node): object {
  const [x, y, width, height] = box ?? []
  return {
    name: node.id,
    type: 'FRAME',
    ...node,
    absoluteBoundingBox: box ? { x, y, width, height } : null,
    children: children.map(answered),
  }
}

function nodesIn(node: Node): Node[] {
  return [node, ...(node.children ?? []).flatMap(nodesIn)]
}

function idsIn(list = '') {
  return list.split(',').filter(Boolean)
}
