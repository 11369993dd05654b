import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { TestContext } from 'node:test'

export interface ApiRequest {
  method: string
  /** With its query. */
  path: string
  headers: Record<string, string | string[] | undefined>
  body?: unknown
}

/** A small shop’s API, in OpenAPI 3. */
export const SHOP = {
  openapi: '3.1.0',
  info: { title: 'Acme', version: '1' },
  components: {
    schemas: {
      Item: { type: 'object', properties: { name: { type: 'string' } }, required: ['name'] },
    },
    securitySchemes: { key: { type: 'http', scheme: 'bearer' } },
  },
  paths: {
    '/items': {
      get: {
        operationId: 'listItems',
        summary: 'All items',
        parameters: [{ name: 'limit', in: 'query', schema: { type: 'integer' } }],
      },
      post: {
        operationId: 'addItem',
        summary: 'Add an item',
        requestBody: {
          required: true,
          content: { 'application/json': { schema: { $ref: '#/components/schemas/Item' } } },
        },
      },
    },
    '/items/{id}': {
      parameters: [{ name: 'id', in: 'path', schema: { type: 'string' } }],
      delete: { summary: 'Remove an item' },
    },
  },
}

/**
 * An API on the loopback address, until the test ends: its description at /openapi.json, and for all
 * else `answer`, which is 200 and `{ ok: true }` unless a test sets it.
 *
 *     const api = await apiServer(t)
 *     // … add api.address, call its functions …
 *     api.requests[0].headers.authorization
 */
export async function apiServer(t: TestContext) {
  const requests: ApiRequest[] = []
  const api = {
    address: '',
    requests,
    /** Undefined for an address without a description. */
    description: SHOP as object | undefined,
    answer: (_: ApiRequest): { status?: number; body: unknown } => ({ body: { ok: true } }),
  }

  const server = createServer(async (request, response) => {
    let text = ''
    for await (const piece of request.setEncoding('utf8')) text += piece
    const { method = '', url: path = '', headers } = request
    if (path === '/openapi.json' && api.description) {
      return response.end(JSON.stringify(api.description))
    }
    const kept: ApiRequest = { method, path, headers, ...(text && { body: JSON.parse(text) }) }
    requests.push(kept)
    const { status = 200, body } = api.answer(kept)
    response.writeHead(status).end(typeof body === 'string' ? body : JSON.stringify(body))
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  t.after(() => {
    server.closeAllConnections()
    server.close()
  })
  api.address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/openapi.json`
  return api
}
