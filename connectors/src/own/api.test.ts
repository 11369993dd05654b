import assert from 'node:assert/strict'
import { test } from 'node:test'
import { SHOP } from '../../../tests/fakes/api-server.ts'
import { readSpec } from './read-spec.ts'
import { requestOf } from './request-of.ts'

const FROM = 'https://docs.acme.example/v1/openapi.json'
const read = (more: object, from = FROM) => readSpec({ openapi: '3.0.0', paths: {}, ...more }, from)
const operation = { responses: {} }

for (const [document, base, why] of [
  [{}, 'https://docs.acme.example', 'no server: where the description lies'],
  [{ servers: [{ url: '/api/' }] }, 'https://docs.acme.example/api', 'a server beside it'],
  [
    { servers: [{ url: 'https://{at}.acme.example', variables: { at: { default: 'eu' } } }] },
    'https://eu.acme.example',
    'a server with a variable',
  ],
  [{ servers: [{ url: 'https://' }] }, 'https://docs.acme.example', 'no address at all'],
  [{ swagger: '2.0', basePath: '/v2' }, 'https://docs.acme.example/v2', 'the older form'],
  [
    { swagger: '2.0', host: 'api.acme.example', schemes: ['http'] },
    'http://api.acme.example',
    'the older form with a host',
  ],
] as const) {
  test(`an API’s address: ${why}`, () => assert.equal(read(document).base, base))
}

test('an API that is described on this computer without a scheme is spoken to in the clear', () => {
  const { base } = read({ swagger: '2.0' }, 'http://127.0.0.1:8080/swagger.json')
  assert.equal(base, 'http://127.0.0.1:8080')
})

for (const [schemes, auth] of [
  [{ a: { type: 'apiKey', in: 'query', name: 'key' } }, { in: 'query', name: 'key' }],
  [{ a: { type: 'apiKey', in: 'header', name: 'X-Key' } }, { in: 'header', name: 'X-Key' }],
  [{ a: { type: 'oauth2' }, b: { type: 'apiKey', in: 'query', name: 'key' } }, undefined],
] as const) {
  test(`where the key goes by ${JSON.stringify(schemes)}`, () => {
    const bearer = { in: 'header', name: 'authorization', bearer: true }
    assert.deepEqual(read({ components: { securitySchemes: schemes } }).auth, auth ?? bearer)
  })
}

test('a description’s tools', () => {
  const { title, tools } = readSpec(SHOP, FROM)
  assert.equal(title, 'Acme')
  assert.deepEqual(
    tools.map(({ name, description, readOnly }) => [name, description, readOnly]),
    [
      ['list_items', 'All items', true],
      ['add_item', 'Add an item', false],
      ['delete_items_id', 'Remove an item', false],
    ],
  )
  assert.deepEqual(tools[1]?.inputSchema, {
    type: 'object',
    properties: { body: SHOP.components.schemas.Item },
    required: ['body'],
  })
})

test('a description that names one thing twice, and more than fits', () => {
  const paths = Object.fromEntries(
    Array.from({ length: 200 }, (_, n) => [`/p${n}`, { get: { operationId: `Op${n % 199}` } }]),
  )
  const { tools } = read({ paths: { '/again': { post: { operationId: 'op0' } }, ...paths } })
  assert.equal(tools.length, 150)
  assert.deepEqual(
    tools.slice(0, 3).map(({ name }) => name),
    ['op0', 'op0_2', 'op1'],
  )
})

test('an address with a million slashes is read at once', () => {
  const url = `https://acme.example/${'/'.repeat(1e6)}a//`
  assert.equal(read({ servers: [{ url }] }).base, url.slice(0, -2))
})

test('schemas that name each other without end stay small, and are read at once', () => {
  const fields = Array.from({ length: 60 }, (_, n) => [`f${n}`, { $ref: '#/components/schemas/A' }])
  const schema = { type: 'object', properties: Object.fromEntries(fields) }
  const body = { content: { 'application/json': { schema: { $ref: '#/components/schemas/A' } } } }
  const paths = { '/a': { post: { ...operation, requestBody: body } } }
  const { tools } = read({ components: { schemas: { A: schema } }, paths })
  assert.ok(JSON.stringify(tools).length < 15_000)
})

const API = { base: 'https://a.example/v1', auth: { in: 'query', name: 'key' } } as const
const op = (method: string, path: string, ...places: ('path' | 'query' | 'header')[]) => ({
  op: { method, path, body: true, params: places.map((place) => ({ name: place, in: place })) },
})

for (const [tool, args, address, more] of [
  [op('GET', '/a/{path}', 'path'), { path: 'x y/z', body: 1 }, '/a/x%20y%2Fz?key=k', {}],
  [op('DELETE', '/a/{path}', 'path'), { path: '..' }, '/a/{path}?key=k', {}],
  [
    op('GET', 'a', 'query', 'path'),
    { query: ['b', 'c&'], path: null },
    '/a?query=b%2Cc%26&key=k',
    {},
  ],
  [op('POST', '/', 'header'), { header: 7, body: { a: 1 } }, '/?key=k', { header: '7' }],
] as const) {
  test(`a request of ${tool.op.method} ${tool.op.path} with ${JSON.stringify(args)}`, () => {
    const built = requestOf(API, tool, args, 'k')
    const sent = tool.op.method === 'POST' && { 'content-type': 'application/json' }
    assert.equal(built.address, `https://a.example/v1${address}`)
    assert.deepEqual(built.request.headers, { accept: 'application/json', ...sent, ...more })
    assert.equal(built.request.body, sent ? '{"a":1}' : undefined)
  })
}
