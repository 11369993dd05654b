import assert from 'node:assert/strict'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { join } from 'node:path'
import { test } from 'node:test'
import { startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

interface Page {
  space: { id: string; name: string }
  sources: { kind: string; title: string; line: string; state: string }[]
}

const HTML = '<title>Prices</title><nav>x</nav><p>Tea , 3</p><p>Milk</p>'

const isRead = ({ sources }: Page) => sources.every(({ state }) => state === 'ready')

test('a space follows a link and a folder, and comes back from the trash', async (t) => {
  const home = scratchHome()
  const notes = join(home, '../notes')
  mkdirSync(notes, { recursive: true })
  writeFileSync(join(notes, 'plan.txt'), 'Sow in March')
  let asked = 0
  const site = createServer((_, answer) => {
    asked++
    answer.setHeader('content-type', 'text/html').end(HTML)
  })
  await new Promise<void>((listening) => site.listen(0, '127.0.0.1', listening))
  t.after(() => site.close())
  const { port } = site.address() as { port: number }

  const running = await startEngine(t, home)
  const { ask } = running
  const created = await ask('POST', '/spaces', { name: 'Garden' })
  const { id } = created.body as unknown as { id: string }
  const sources = [
    { kind: 'web.link', address: `http://127.0.0.1:${port}/a` },
    { kind: 'files.folder', address: notes },
  ]
  await ask('POST', `/spaces/${id}/sources`, { sources })
  const page = await running.when(`/spaces/${id}`, isRead)
  const lines = page.sources.map(({ line }) => line)
  assert.ok(
    lines.some((line) => line.endsWith('“Prices”: Tea, 3 Milk')),
    lines.join('\n'),
  )
  const overview = await ask('POST', '/functions/spaces.get', { input: { space: 'garden' } })
  assert.equal(overview.body.summary, 'Garden: 0 things, 2 sources')

  await ask('PUT', `/spaces/${id}`, { name: 'GARDEN' })
  const record = JSON.parse(readFileSync(join(home, 'work/Spaces/GARDEN/space.json'), 'utf8'))
  assert.deepEqual({ id: record.id, dir: record.dir }, { id, dir: undefined })

  const gone = await ask('DELETE', `/spaces/${id}`, {})
  assert.equal(gone.body.undo, true)
  await running.stop()
  const again = await startEngine(t, home)
  assert.deepEqual((await again.ask('GET', `/spaces/${id}`)).body, { gone: true })
  await again.ask('POST', '/spaces/restore', { id })
  const back = await again.when(`/spaces/${id}`, isRead)
  assert.deepEqual(back.sources.map(({ line }) => line).sort(), lines.sort())
  assert.equal(asked, 1, 'what was read came back with it')
})
