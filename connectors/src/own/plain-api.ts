import { type Api, BEARER, withoutEndSlashes } from './read-spec.ts'

/** An API that is known only by its address: one tool, which is told method and path. */
export function plainApi(address: string): Api {
  const base = withoutEndSlashes(address)
  return {
    base,
    auth: BEARER,
    tools: [
      {
        name: 'call',
        description: `Call ${new URL(base).host}: a method, a path, and a body or query when it needs one`,
        inputSchema: {
          type: 'object',
          properties: {
            method: { enum: ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'] },
            path: { type: 'string' },
            query: { type: 'object' },
            body: {},
          },
          required: ['method', 'path'],
        },
        readOnly: false,
        op: { method: '*', path: '*', params: [], body: true },
      },
    ],
  }
}
