import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Run } from '#packages/contracts'
import { testApp } from '#packages/engine/test-app.ts'
import type { AppSettings } from '../types.ts'

const FOLDER = join(import.meta.dirname, '../..')

test('how often the Inbox looks, and how fast Studio works', async (t) => {
  const { e, ask, add } = await testApp(t, FOLDER)
  const put = async (body: object) => {
    const { inbox, studio } = (await ask<AppSettings>('PUT /settings/apps', body)).body
    return [inbox.every, studio.pace]
  }
  assert.deepEqual(await put({ inbox: { every: '15' }, studio: { pace: 'fast' } }), [5, 'quiet'])
  const paces: unknown[] = []
  add('studio.background', ({ action: mode }) => {
    paces.push(mode)
    e.store.settings.set('studio.processing', { mode })
    return {}
  })
  assert.deepEqual(await put({ inbox: { every: 15 }, studio: { pace: 'fast' } }), [15, 'fast'])
  assert.deepEqual(await put({ studio: { pace: 'fast' }, inbox: 60 }), [15, 'fast'])
  assert.deepEqual(await put({ studio: { pace: 'wild' } }), [15, 'fast'])
  assert.deepEqual(paces, ['fast'])
})

test('which apps use a connected account', async (t) => {
  const { e, ask, add } = await testApp(t, FOLDER, {
    connected: () => ['slack', 'github', 'figma'],
    nameOf: (id) => (id === 'github' ? 'GitHub' : undefined),
  })
  const needs = ['slack', 'gmail']
  for (const name of ['lab.read_one', 'lab.read_two', 'slack.post'])
    add(name, () => ({}), { needs })
  const ran = (app: string, more: Partial<Run> = {}) =>
    e.runs.start({ app, function: `${app}.work`, origin: 'app', what: 'Working', ...more }).id
  const now = e.store.now()
  ran('old', { provider: 'GitHub', started: now - 31 * 86_400_000 })
  ran('code', { provider: 'GitHub', started: now - 2 })
  const parent = ran('chat')
  ran('slack', { parent })
  ran('github', { parent, started: now - 1 })
  ran('figma')
  ran('figma', { parent: 'gone' })
  assert.deepEqual((await ask('GET /settings/used')).body, {
    slack: [{ app: 'lab' }, { app: 'chat' }],
    github: [{ app: 'chat' }, { app: 'code' }],
  })
})

test('an engine without installed extensions says so', async (t) => {
  const { e, ask } = await testApp(t, FOLDER)
  const { extensions: folder } = e.store.paths
  assert.deepEqual((await ask('POST /settings/installed/look')).body, {
    folder,
    list: [],
    agreed: {},
  })
  const { status, body } = await ask<{ line: string }>('POST /settings/installed/notes/on')
  assert.deepEqual(
    { status, line: body.line },
    { status: 400, line: 'Extensions you install aren’t loaded in this engine.' },
  )
})
