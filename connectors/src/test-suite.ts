import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { TessaryError } from '#packages/contracts'
import { load } from '#packages/engine'
import { keyOf, NOW, type PlayedService, testConnector } from './test-connector.ts'

const MINUTE = 60_000

export interface ConnectorPromises {
  /** A function that reads one thing with the account’s key, and what failures call that thing. */
  read?: {
    fn: string
    input: Record<string, unknown>
    what: string
    /** How the service says no, where it isn’t by the status alone. */
    refuses?(status: number): Response
    /** It works without an account, and takes the first of several. */
    open?: true
  }
  /** The reader of messages; `page` is how many it asks for at once. */
  look?: {
    service: string
    page: number
    /** The service with these messages in it, the newest first, none of them the person’s own. */
    holds(messages: { id: string; at: number }[]): PlayedService
    /** So many milliseconds before `since` it still takes messages that the service told late. */
    lag?: number
  }
  fields?: Record<string, string>
}

/**
 * What every connector promises, whatever its service. Each runs its own folder through it:
 *
 *     connectorSuite(join(import.meta.dirname), { read: { fn: 'slack.read', … }, look: { … } })
 */
export function connectorSuite(folder: string, { read, look, fields }: ConnectorPromises) {
  test('what it offers a space is listed and read by functions that only read', async () => {
    const [connector] = await load([folder])
    const effects = new Map(connector?.functions.map(({ name, effect }) => [name, effect]))
    for (const { item, soon, pick, list, reads } of connector?.offers ?? []) {
      if (soon) continue
      const called = pick === 'list' || pick === 'search' ? [list, reads] : [reads]
      for (const name of called) assert.deepEqual(effects.get(name ?? ''), ['reads'], item)
    }
  })

  if (read) readSuite(folder, read, fields)
  if (look) lookSuite(folder, look, fields)
}

function readSuite(
  folder: string,
  { fn, input, what, refuses = byStatus, open }: NonNullable<ConnectorPromises['read']>,
  fields: ConnectorPromises['fields'],
) {
  test('a failure of the service is told in words, and never with the key', async (t) => {
    let service: PlayedService = () => assert.fail()
    const { call, services, connector } = await testConnector(t, folder, {
      service: (request) => service(request),
      fields,
    })
    const isFailed = () => services.accounts(connector.id)[0]?.failed
    const { name } = connector.identity

    async function failure() {
      const error = await call(fn, input).then(() => assert.fail('it worked'), asFailure)
      const { line, detail, fix, status, card, retryAfter } = error
      const text = JSON.stringify({ line, detail, fix, card })
      assert(!text.includes(keyOf('ada')), `the key is in ${text}`)
      return { line, status, retryAfter, isFailed: isFailed() }
    }

    service = ({ url, headers }) => {
      throw new TypeError(`fetch failed: ${url} ${JSON.stringify([...headers])}`)
    }
    const nothing = { retryAfter: undefined, isFailed: undefined }
    const offline = { line: `${name} didn’t answer.`, status: 502, ...nothing }
    assert.deepEqual(await failure(), offline)

    service = () => refuses(404)
    const missing = await failure()
    assert.deepEqual({ ...missing, line: '' }, { line: '', status: 404, ...nothing })
    assert(missing.line.includes(what), missing.line)

    service = () => refuses(429)
    const slow = { line: `${name} asked us to slow down.`, status: 429, ...nothing, retryAfter: 7 }
    assert.deepEqual(await failure(), slow)

    service = () => refuses(401)
    const stopped = { line: `${name} stopped taking the key.`, status: 403, ...nothing }
    assert.deepEqual(await failure(), { ...stopped, isFailed: true })
  })

  if (open) return openSuite(folder, fn, input)
  test('without a key nothing is asked of the service', async (t) => {
    const accounts = [{ account: 'ada', via: 'session' as const }]
    const { call, connector, requests } = await testConnector(t, folder, { accounts })
    const { name } = connector.identity
    await assert.rejects(call(fn, input), { line: `${name} isn’t connected.` })
    assert.equal(requests.length, 0)
  })

  test('with two accounts a call names one, and goes out with its key', async (t) => {
    const { call, requests, connector } = await testConnector(t, folder, {
      service: () => refuses(404),
      accounts: ['ada', 'ben'],
      fields,
    })
    await assert.rejects(call(fn, input), { line: `Which account? ${connector.id}: ada, ben` })
    assert.equal(requests.length, 0)

    await assert.rejects(call(fn, { ...input, account: 'ben' }))
    const [first] = requests
    const sent = JSON.stringify([first?.url, ...(first?.headers ?? []), await first?.text()])
    assert(sent.includes(keyOf('ben')), 'the key of the account named')
  })
}

function openSuite(folder: string, fn: string, input: Record<string, unknown>) {
  test('without an account it asks as anyone may, and with two as the first', async (t) => {
    const service = () => new Response('', { status: 404 })
    for (const accounts of [[], ['ada', 'ben']]) {
      const { call, requests } = await testConnector(t, folder, { service, accounts })
      await assert.rejects(call(fn, input), { status: 404 })
      const sent = JSON.stringify([...(requests[0]?.headers ?? [])])
      assert.equal(sent.includes('authorization'), accounts.length > 0)
      assert.equal(sent.includes(keyOf('ada')), accounts.length > 0)
    }
  })
}

function lookSuite(
  folder: string,
  { service, page, holds, lag = 0 }: NonNullable<ConnectorPromises['look']>,
  fields: ConnectorPromises['fields'],
) {
  test('a look reads all that came since, over several pages, or fails whole', async (t) => {
    const since = NOW - 60 * MINUTE
    const fresh = 2 * page + 1
    const messages = Array.from({ length: fresh + page }, (_, n) => ({
      id: `m${n}`,
      // The one after the fresh ones came at exactly `since`.
      at: since + (fresh - n) * 1_000,
    }))
    const played = holds(messages)
    let answers = Number.POSITIVE_INFINITY
    const { services, requests } = await testConnector(t, folder, {
      service: (request) => (answers-- > 0 ? played(request) : new Response('', { status: 500 })),
      fields,
    })

    const lookAgain = () => services.items(service, undefined, since + lag)
    const items = await lookAgain()
    assert.deepEqual(
      items.map(({ at }) => at),
      messages
        .slice(0, fresh)
        .map(({ at }) => at)
        .toReversed(),
    )

    const before = requests.length
    await lookAgain()
    answers = requests.length - before - 1
    await assert.rejects(lookAgain(), 'its last request failed')
  })
}

function byStatus(status: number) {
  return new Response('{}', { status, headers: status === 429 ? { 'retry-after': '7' } : {} })
}

function asFailure(error: TessaryError & { retryAfter?: number }) {
  return error
}
