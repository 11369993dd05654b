import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { serveWindow } from './serve-window.ts'

const DOOR = 'http://127.0.0.1:4711'

async function start(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  const files = join(folder, 'window')
  mkdirSync(join(files, 'screens'), { recursive: true })
  writeFileSync(join(folder, 'secret.js'), 'secret')
  writeFileSync(join(files, 'index.html'), 'the window')
  writeFileSync(join(files, 'frame.html'), 'the frame')
  writeFileSync(join(files, 'screens/chat-1.js'), 'the chat')
  const { address, close } = await serveWindow(files, DOOR)
  t.after(close)
  return { address, files }
}

test('the page may reach its door and nobody else; it stays that of its engine', async (t) => {
  const { address, files } = await start(t)
  writeFileSync(join(files, 'index.html'), 'that of the next start')
  const page = await fetch(`${address}?token=abc`)
  assert.equal(await page.text(), 'the window')
  const policy = page.headers.get('content-security-policy') ?? ''
  assert.match(policy, /default-src 'none'/)
  assert.match(policy, /connect-src 'self' http:\/\/127\.0\.0\.1:4711 ws:\/\/127\.0\.0\.1:4711;/)

  const frame = await fetch(`${address}frame.html`)
  assert.equal(frame.headers.get('connection-allowlist'), '(response-origin)')
  const door = await fetch(`${address}engine.json`)
  assert.deepEqual(await door.json(), { url: DOOR })
  assert.equal(door.headers.get('cache-control'), 'no-store')
  // The frame’s page has no origin, and loads the kit all the same.
  const script = await fetch(`${address}screens/chat-1.js`, { headers: { origin: 'null' } })
  assert.equal(await script.text(), 'the chat')
  assert.match(script.headers.get('content-type') ?? '', /^text\/javascript/)
  assert.equal(script.headers.get('access-control-allow-origin'), '*')
  for (const path of ['none.js', 'screens', '%2e%2e/secret.js', '..%2fsecret.js', '%']) {
    assert.equal((await fetch(address + path)).status, 404, path)
  }
})

for (const host of ['127.0.0.1', '::1']) {
  test(`another program at ${host} keeps the usual port, and hears nothing`, async (t) => {
    let heard = 0
    const other = createServer(() => heard++)
    const failure = await new Promise<{ code?: string }>((resolve) =>
      other.once('error', resolve).listen(5180, host, () => resolve({})),
    )
    // Where a program has it already, that one will do.
    if (failure.code && failure.code !== 'EADDRINUSE') return t.skip('there is no such address')
    t.after(() => other.close())
    const { address } = await start(t)
    assert.notEqual(address, 'http://localhost:5180/')
    assert.equal(await (await fetch(address)).text(), 'the window')
    assert.equal(heard, 0)
  })
}
