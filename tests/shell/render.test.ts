import assert from 'node:assert/strict'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { test } from 'node:test'
import { inTurn } from '#packages/contracts'
import { renderPage } from '../../app/host/render-page.ts'
import type { Platform } from '../../app/platform/types.ts'
import { chromeSessions } from './chrome-sessions.ts'
import { type ChromeWindow, chromeWindow } from './chrome-window.ts'

const PAGES: Record<string, [number, string, Record<string, string>?]> = {
  '/old': [302, '', { location: '/new' }],
  '/new': [404, '<p>Gone</p>'],
  '/busy': [200, '<script>setTimeout(() => { for (;;); }, 100)</script>'],
  '/file': [200, 'data', { 'content-disposition': 'attachment' }],
}

test('pages are rendered one at a time, and one that never rests or is a download holds up none', async (t) => {
  const agents = new Map<string, unknown>()
  const site = createServer(({ url = '', headers: { 'user-agent': agent } }, answer) => {
    agents.set(url, agent)
    const [status, text, headers] = PAGES[url] ?? [500, '']
    answer.writeHead(status, { 'content-type': 'text/html', ...headers }).end(text)
  }).listen(0, '127.0.0.1')
  await once(site, 'listening')
  t.after(() => site.close())
  const { port } = site.address() as AddressInfo
  const at = (path: string) => `http://127.0.0.1:${port}${path}`

  const sessions = chromeSessions()
  t.after(sessions.close)
  const windows: ChromeWindow[] = []
  const platform = {
    session: sessions.session,
    makeWindow(options) {
      assert.ok(windows.every((window) => window.isDestroyed()))
      const parts = { sessions, answer: () => null, focus: { window: 0 } }
      const window = chromeWindow(windows.length + 1, options, parts)
      windows.push(window)
      return window
    },
  } as Pick<Platform, 'session' | 'makeWindow'> as Platform
  const shell = { platform, sessions: new Set<string>(), renderInTurn: inTurn() }

  const [busy, file, page] = await Promise.allSettled([
    renderPage(shell, { url: at('/busy'), timeout: 1000 }),
    renderPage(shell, { url: at('/file') }),
    renderPage(shell, { url: at('/old'), picture: true, ua: 'Mozilla/5.0 Lab', timeout: '20000' }),
  ])
  assert.match(String(busy.status === 'rejected' && busy.reason), /The page didn’t load in 5 s\./)
  assert.equal(file.status, 'rejected')
  assert.equal(page.status, 'fulfilled')
  const { url, status, html, png = '' } = page.value
  assert.deepEqual({ url, status }, { url: at('/new'), status: 404 })
  assert.equal(agents.get('/new'), 'Mozilla/5.0 Lab')
  assert.match(html, /^<html>.*Gone/)
  assert.equal(Buffer.from(png, 'base64').subarray(1, 4).toString(), 'PNG')
  assert.ok(windows.every((window) => window.isDestroyed()))
  await assert.rejects(renderPage(shell, { url: 'file:///etc/passwd' }), {
    message: 'Only http and https pages are rendered.',
  })
})
