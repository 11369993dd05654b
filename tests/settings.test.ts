import assert from 'node:assert/strict'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import type { Theme } from '#packages/contracts'
import { testWall } from '#packages/sandbox/test-wall.ts'
import { apiServer } from './fakes/api-server.ts'
import { fakeClaude } from './fakes/claude-code/fake-claude.ts'
import { startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

interface General {
  line: string
  work: { path: string; next: { path: string } | null }
}

test('a work folder and a theme that were picked hold after a restart', async (t) => {
  const home = scratchHome()
  const folder = join(dirname(home), 'My work')
  const first = await startEngine(t, home)
  const { body } = await first.ask<General>('PUT', '/settings/general', { work: folder })
  assert.match(body.line, /My work from the next start\. Nothing is moved\.$/)
  assert.deepEqual([body.work.path, body.work.next?.path], [join(home, 'work'), folder])
  const copied = await first.ask<{ made: string; line: string }>('POST', '/settings/themes/copy', {
    from: 'dracula',
  })
  assert.equal(copied.body.line, 'A copy is yours, and in use.')
  await first.stop()

  const { ask } = await startEngine(t, home)
  const { work } = (await ask<General>('GET', '/settings/general')).body
  assert.deepEqual({ path: work.path, next: work.next }, { path: folder, next: null })
  const { id, from } = (await ask<Theme>('GET', '/settings/theme')).body
  assert.deepEqual({ id, from }, { id: copied.body.made, from: { shiki: 'dracula' } })
})

const noWall = process.platform === 'linux' && testWall()

test('a newer version is told, and an installed extension is switched on as it was read', {
  skip: noWall,
}, async (t) => {
  const feed = await apiServer(t)
  feed.answer = () => ({ body: 'version: 1.3.0\nreleaseNotes: Faster' })
  const home = scratchHome()
  const notes = join(home, 'extensions', 'notes')
  mkdirSync(notes, { recursive: true })
  writeFileSync(
    join(notes, 'extension.ts'),
    `export const extension = {
      id: 'notes', name: 'Notes', logo: '<svg viewBox="0 0 24 24"><path d="M4 4h16"/></svg>',
      what: 'Keeps notes', group: 'Writing', rail: 'pinnable',
    }`,
  )
  const { ask } = await startEngine(t, home, {
    TESSARY_VERSION: '1.3.0-beta.2',
    TESSARY_UPDATE_FEED: new URL('/latest.yml', feed.address).href,
  })
  const { body: update } = await ask('POST', '/settings/updates/look')
  assert.deepEqual(
    { state: update.state, newest: update.newest, notes: update.notes },
    { state: 'out', newest: '1.3.0', notes: 'Faster' },
  )

  const press = (what: string, body?: object) =>
    ask<{ line: string; list: { id: string; state: string; read: string }[]; said: null }>(
      'POST',
      `/settings/installed/${what}`,
      body,
    )
  const { list } = (await press('look')).body
  assert.deepEqual({ id: list[0]?.id, state: list[0]?.state }, { id: 'notes', state: 'off' })
  const changed = await press('notes/on', { read: 'something else' })
  assert.deepEqual(
    { status: changed.status, line: changed.body.line },
    { status: 403, line: 'Notes changed since you read it.' },
  )
  const removed = await press('notes/remove')
  assert.deepEqual({ list: removed.body.list, said: removed.body.said }, { list: [], said: null })
})

test('a helper that outlived the engine changes no theme any more', async (t) => {
  const home = scratchHome()
  const wait = { tool: 'Grep', input: { pattern: 'x' }, until: join(home, 'never') }
  const claude = fakeClaude(home, { plays: [[wait]] })
  const first = await startEngine(t, home)
  const { made } = (await first.ask<{ made: string }>('POST', '/settings/themes/new')).body
  const theme = `/settings/themes/${made}`
  await first.ask('POST', `${theme}/ask`, { words: 'Darker', who: { helper: 'claude-code' } })
  const steps = async () => {
    const { body } = await first.ask<{ talk: { turns: { steps: unknown[] }[] } }>(
      'GET',
      `${theme}/helper`,
    )
    return body.talk.turns[0]?.steps ?? []
  }
  while ((await steps()).length === 0) await setTimeout(20)
  const pid = claude.starts().find(({ args }) => args.includes('-p'))?.pid
  assert.ok(pid)
  await first.kill()
  assert.ok(isRunning(pid))

  await startEngine(t, home)
  while (isRunning(pid)) await setTimeout(20)
})

function isRunning(pid: number) {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}
