import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import type { Caller, Theme } from '#packages/contracts'
import { testApp } from '#packages/engine/test-app.ts'
import type { ThemePanel, ThemesView } from '../types.ts'

type Answer = ThemesView & { made: string; line: string; error: string; taken: unknown }

const LINK: Caller = { origin: 'app', app: 'tessary' }

test('a theme is copied, changed, used and removed through the door', async (t) => {
  const { ask } = await testApp(t, join(import.meta.dirname, '../..'))
  const themes = async (route: string, body?: object, caller?: Caller) => {
    const [method, path = ''] = route.split(' ')
    return (await ask<Answer>(`${method} /settings/themes/${path}`, body, caller)).body
  }

  const { made, using, line } = await themes('POST copy', { from: 'dracula' })
  assert.deepEqual({ using, line }, { using: made, line: 'A copy is yours, and in use.' })
  assert.equal((await ask<Theme>('GET /settings/theme')).body.id, made)
  const twin = await themes(`POST ${made}/duplicate`)
  assert.deepEqual({ using: twin.using, id: twin.mine[1]?.id }, { using: made, id: twin.made })
  const renamed = await themes(`POST ${twin.made}/rename`, { name: 'Night' })
  assert.equal(renamed.mine[1]?.name, 'Night')
  const larger = await themes(`PUT ${made}`, { text: { size: 14 } })
  assert.equal(larger.mine[0]?.text.size, 14)
  assert.equal((await themes(`POST ${made}/reset`)).mine[0]?.text.size, 13)

  const refused = [
    [`PUT ${made}`, { text: { size: 15 } }, /^That is not a text size \(12, 13 or 14\) a theme/],
    [`DELETE ${made}`, undefined, /^It is the theme in use: pick which of yours to use instead/],
    ['POST copy', {}, /^Say which theme to copy: { from }\.$/],
    [`PUT ${made}/helper`, { open: 'yes' }, /^Say what to change: { open }, or { who }\.$/],
    ['POST shared', { id: made }, /^no such route$/],
    ['POST handed', { mine: [{ ...larger.mine[0] }] }, /^no such route$/],
  ] as const
  for (const [route, body, error] of refused) assert.match((await themes(route, body)).error, error)

  assert.equal((await themes('POST shared', { id: twin.made, at: 5 }, LINK)).taken, true)
  assert.equal((await themes('POST shared', { id: made, at: 4 }, LINK)).taken, false)
  assert.equal((await themes('POST same')).using, twin.made)
  assert.equal((await themes(`POST ${made}/use`)).using, made)
  const { using: theme, mine } = await themes(`DELETE ${made}?instead=tessary`)
  assert.deepEqual([theme, mine.map(({ id }) => id)], ['tessary', [twin.made, 'tessary']])
  const { taken, came } = await themes('POST handed', { from: 'Phone', mine: larger.mine }, LINK)
  assert.deepEqual(came, { from: 'Phone', ids: taken })
})

test('a new theme is changed by asking, and put back', async (t) => {
  const { ask, model } = await testApp(t, join(import.meta.dirname, '../..'))
  const changes = [{ part: 'ground', value: '#000001' }]
  model.script({ text: JSON.stringify({ said: 'Darker.', changes }) })
  const { made, mine } = (await ask<Answer>('POST /settings/themes/new')).body
  const panel = async (route: string, body?: object) => {
    const [method, press] = route.split(' ')
    return (await ask<ThemePanel>(`${method} /settings/themes/${made}/${press}`, body)).body
  }

  assert.equal((await panel('GET helper')).talk.open, true)
  assert.equal((await panel('PUT helper', { open: false })).talk.open, false)
  const ended = async () => {
    for (;;) {
      const { talk } = await panel('GET helper')
      if (!talk.working) return talk
      await setTimeout(5)
    }
  }

  const answer = await panel('POST ask', { words: 'Darker' })
  assert.deepEqual(
    { open: answer.talk.open, working: answer.talk.working },
    { open: true, working: true },
  )
  const landed = (await ended()).changes.map(({ id }) => id)
  const ground = async () => (await ask<Theme>('GET /settings/theme')).body.colours.ground
  assert.equal(await ground(), '#000001')
  await panel('POST undo', { changes: landed })
  assert.equal(await ground(), mine[0]?.colours.ground)

  model.script({ text: 'Well', hangs: true })
  await panel('POST ask', { words: 'Lighter' })
  await model.asked(2)
  await panel('POST stop')
  assert.equal((await ended()).turns.at(-1)?.state, 'stopped')
})

test('a font that isn’t here yet is no file', async (t) => {
  const { ask } = await testApp(t, join(import.meta.dirname, '../..'))
  assert.deepEqual(await ask('GET /settings/fonts/inter/x.woff2'), {
    status: 404,
    body: { error: 'That font isn’t on this device yet.' },
  })
})
