import assert from 'node:assert/strict'
import { existsSync, rmSync } from 'node:fs'
import { test } from 'node:test'
import type { Done } from '../../app/shell.ts'
import { scratchHome } from '../scratch-home.ts'
import { openShell } from './open-shell.ts'
import { until } from './until.ts'

interface Homes {
  open: string
  locked: boolean
  homes: { id: string; folder: string; passcode: boolean }[]
}

const OK = { ok: true }

test('a home is made, locked, left and removed; the first one opens with its passcode', async (t) => {
  const base = scratchHome()
  const shell = await openShell(t, { TESSARY_PROFILE: base })
  const done = (channel: string, wish: unknown) => shell.ask<Done>(`tessary:home-${channel}`, wish)
  const homes = () => shell.ask<Homes>('tessary:homes')
  /** The page is another one then, with an engine of its own. */
  async function switched(work: () => Promise<Done>) {
    const before = shell.appWindow()
    assert.deepEqual(await work(), OK)
    await until(() => shell.appWindow() !== before)
    return homes()
  }

  assert.deepEqual(await done('passcode', '1234'), OK)
  const { open, homes: both } = await switched(() => done('make', { name: 'Work' }))
  assert.equal(open, 'work')
  assert.deepEqual(
    both.map(({ id }) => id),
    ['default', 'work'],
  )
  const { url, token } = await shell.door()
  const headers = { authorization: `Bearer ${token}` }
  assert.equal((await fetch(`${url}/setup`, { headers })).status, 200)

  // It is answered before it happens, and then the first home is open, but locked.
  const { open: first, locked } = await switched(() => done('remove', 'work'))
  assert.deepEqual({ first, locked }, { first: 'default', locked: true })
  assert.deepEqual(await shell.ask('tessary:engine'), { url: null, token: '', locked: true })
  assert.deepEqual(await done('name', { name: 'Mine' }), { ok: false, error: 'Not now.' })
  assert.deepEqual(await done('unlock', '4321'), {
    ok: false,
    error: 'That passcode isn’t right.',
  })
  assert.deepEqual(await done('unlock', '1234'), OK)
  assert.equal((await shell.door()).token, token)
  await until(() => !existsSync(`${base}-work`))
  assert.equal((await homes()).homes.length, 1)
  await shell.quit()

  // The list of homes was lost: the keys still know of the passcode.
  rmSync(`${base}-homes.json`)
  const again = await openShell(t, { TESSARY_PROFILE: base })
  assert.equal((await again.ask<Homes>('tessary:homes')).locked, true)
})
