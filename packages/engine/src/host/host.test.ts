import assert from 'node:assert/strict'
import { EventEmitter } from 'node:events'
import { type TestContext, test } from 'node:test'
import type { ParentPort } from '../types/host.ts'
import { askHost, desktopRing, hasHost, hostSealer } from './ask-host.ts'
import { doorToken } from './door-token.ts'

/** A port whose other end is the test; the shell’s runtime puts the real one on `process`. */
function shell(t: TestContext) {
  const posted: Record<string, unknown>[] = []
  const port = Object.assign(new EventEmitter(), {
    postMessage: (message: unknown) => void posted.push(message as Record<string, unknown>),
  })
  Reflect.set(process, 'parentPort', port satisfies ParentPort)
  t.after(() => Reflect.deleteProperty(process, 'parentPort'))
  return { port, posted, say: (message: unknown) => port.emit('message', message) }
}

test('the shell’s token wins over the environment’s, which is gone afterwards', async (t) => {
  const { posted, say } = shell(t)
  const env = { TESSARY_TOKEN: 'from the environment' }
  const token = doorToken({ env })
  assert.deepEqual(posted, [{ t: 'token?' }])
  say({ t: 'token', token: '' })
  say({ data: { t: 'token', token: 'first' } })
  say({ t: 'token', token: 'second' })
  assert.deepEqual(await token, { token: 'first', from: 'app' })
  assert.deepEqual(env, {})
})

test('without a shell the token is the environment’s or made', async () => {
  const env = { TESSARY_TOKEN: 'given' }
  assert.deepEqual(await doorToken({ env }), { token: 'given', from: 'env' })
  const freshToken = await doorToken({ env })
  assert.equal(freshToken.from, 'made')
  assert.match(freshToken.token, /^[0-9a-f]{48}$/)
})

test('requests are told apart by id, whatever order they are answered in', async (t) => {
  const { posted, say } = shell(t)
  const sealed = hostSealer()?.seal('secret')
  const rung = desktopRing()?.({ title: 'Done', body: '', open: '#/chat' })
  const failed = [askHost('secret.open', { text: 'x' }), askHost('secret.open', { text: 'y' })]
  const ids = posted.map(({ id }) => id)
  assert.deepEqual(
    ids,
    [1, 2, 3, 4].map((n) => `h${process.pid}-${n}`),
  )
  assert.deepEqual(posted[0], {
    t: 'host',
    id: ids[0],
    kind: 'secret.seal',
    body: { text: 'secret' },
  })

  say({ t: 'host', id: 'h0-1', ok: true, value: 'somebody else’s' })
  say({ data: { t: 'host', id: ids[1], ok: true, value: { shown: true } } })
  say({ t: 'host', id: ids[0], ok: true, value: 'sealed' })
  say({ t: 'host', id: ids[2], ok: false, error: 'Nothing to seal or open.' })
  say({ t: 'host', id: ids[3], ok: false })
  assert.equal(await sealed, 'sealed')
  assert.deepEqual(await rung, { shown: true })
  await assert.rejects(failed[0] as Promise<string>, { message: 'Nothing to seal or open.' })
  await assert.rejects(failed[1] as Promise<string>, {
    message: 'The Tessary couldn’t do secret.open.',
  })
})

test('a shell that doesn’t answer is given up; a page has its own time, a person all they want', async (t) => {
  const { posted, say } = shell(t)
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const ring = askHost('ring', { title: '', body: '', open: '' }, 5000)
  const page = { url: 'https://a.test', picture: false, ua: '', partition: '', timeout: 45_000 }
  const render = askHost('web.render', page)
  const picked = askHost('files.pick', {})

  t.mock.timers.tick(5000)
  await assert.rejects(ring, { message: 'The Tessary didn’t answer in 5 s (ring).' })
  say({ t: 'host', id: posted[0]?.id, ok: true, value: 'too late' })
  t.mock.timers.tick(54_999)
  say({ t: 'host', id: posted[1]?.id, ok: true, value: { url: page.url } })
  assert.deepEqual(await render, { url: page.url })

  t.mock.timers.tick(24 * 60 * 60 * 1000)
  say({ t: 'host', id: posted[2]?.id, ok: true, value: ['/a'] })
  assert.deepEqual(await picked, ['/a'])
})

test('without a shell its users fall back', async () => {
  assert.equal(hasHost(), false)
  assert.equal(desktopRing(), undefined)
  assert.equal(hostSealer(), undefined)
  await assert.rejects(askHost('secret.seal', { text: 'x' }), {
    message: 'The Tessary’s app isn’t around this engine.',
  })
})
