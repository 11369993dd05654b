import assert from 'node:assert/strict'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { Effect } from '#packages/contracts'
import {
  type Identity,
  type InstalledExtensions,
  type InstalledView,
  inEngine,
  setupOf,
} from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { defineStorage, rows } from '#packages/store'
import { forgetHelpers } from './helpers-here.ts'
import { found, listed } from './listed.ts'
import { page } from './page.ts'
import { rail } from './rail.ts'
import { store } from './store.ts'

function identity(id: string, name: string, rail: Identity['rail'] = 'pinnable'): Identity {
  return { id, name, rail, what: `${name} does it`, logo: '', group: '' }
}

function installedView(id: string, state: InstalledView['state']): InstalledView {
  const functions = [
    { name: `${id}.send_it`, says: 'Send it', tier: 'action', effect: ['changes', 'sends'] },
  ]
  const folders = ['Your work › Trips']
  const declares = { functions, folders, network: true, offers: [], screen: false, routes: [] }
  const common = { id, name: id, what: `${id} is a stranger’s`, logo: '', group: '' }
  return { ...common, state, declares, folder: `/extensions/${id}`, read: 'a hash' }
}

/** Built-in extensions, “downloads” installed by the person, and “notes”, which is their own. */
async function start(t: TestContext) {
  let looks = 0
  const claude = fakeHelper([]).driver
  const detect: typeof claude.detect = async () => {
    looks++
    return { state: 'signed_out' }
  }
  const codex: typeof claude = {
    ...fakeHelper([], 'codex').driver,
    detect: () => Promise.reject(new Error('it broke')),
  }
  const drivers = { 'claude-code': { ...claude, detect }, codex }
  const { e, add } = await testApp(t, join(import.meta.dirname, '../..'), { drivers })

  e.known.extensions = [
    identity('convert', 'Convert', 'hidden'),
    identity('logs', 'Logs', 'fixed'),
    identity('code', 'Code'),
    identity('design', 'Design'),
    identity('downloads', 'Stranger’s'),
    identity('notes', 'Notes'),
  ]
  e.known.local = ['notes']
  const views = [installedView('design', 'refused'), installedView('downloads', 'on')]
  e.hooks.installed = { list: () => views } as InstalledExtensions

  e.declare(
    defineStorage({
      id: 'design',
      kind: 'extension',
      work: ['Design/Shots'],
      own: ['drafts'],
      cache: ['design'],
      data: { design_rows: rows() },
    }),
  )
  const functions: [string, Effect[], string[]?][] = [
    ['design.list', ['reads']],
    ['design.remove', ['deletes', 'changes']],
    ['design.task', ['makes', 'spends'], ['figma', 'github']],
  ]
  for (const [name, effect, needs] of functions) {
    add(name, () => ({ summary: '' }), {
      effect,
      needs,
      tier: effect.includes('reads') ? 'read' : 'action',
    })
  }
  return {
    e,
    here: <Answer>(work: () => Answer) => inEngine(e, work),
    looks: () => looks,
  }
}

test('the store lists what is ours apart from what the person installed', async (t) => {
  const { here } = await start(t)
  const { apps, installed, local } = here(store)
  assert.deepEqual(
    apps.map(({ id, works }) => `${id}: ${works.join(' ')}`),
    // The refused folder that calls itself “design” doesn’t take Design away.
    [
      'design: claude-code codex figma github',
      'code: github claude-code codex',
      'logs: every-app',
      'convert: ',
    ],
  )
  assert.deepEqual(
    installed.map(({ id, state }) => `${id} ${state}`),
    ['design refused', 'downloads on'],
  )
  assert.deepEqual(local, [])
})

for (const [words, ids, why] of [
  [' - ', ['design', 'code', 'logs', 'convert'], 'no words match everything'],
  ['Claude-Code', ['design', 'code'], 'what it works with'],
  ['every app', ['logs'], 'a dash is a blank'],
  ['design.remove', ['design'], 'what it does'],
  ['logs claude', [], 'every word counts'],
] as const) {
  test(`search for “${words}”: ${why}`, async (t) => {
    const { here } = await start(t)
    assert.deepEqual(
      here(() => found(words)),
      { q: words, ids },
    )
  })
}

test('the rail’s pins', async (t) => {
  const { e, here } = await start(t)
  const pins = ['gone', 'code', 'convert']
  e.store.settings.set('setup', { step: 'done', pins })
  const refusals = [
    ['pin', 'nobody', 404, 'There is no extension called “nobody”.'],
    ['pin', 'logs', 400, 'Logs is always on the rail.'],
    ['pin', 'convert', 400, 'Convert can’t go on the rail.'],
    ['move', 'design', 400, 'Design isn’t on your rail. Pin it first.'],
  ] as const
  for (const [action, id, status, line] of refusals) {
    assert.throws(() => here(() => rail(action, id, 1)), { status, line })
  }
  assert.deepEqual(setupOf(e.store).pins, pins)

  for (const [change, after] of [
    [() => rail('unpin', 'notes'), 'code'],
    [() => rail('pin', 'design', 1), 'design code'],
    [() => rail('pin', 'notes', 99), 'design code notes'],
    [() => rail('move', 'notes', -3), 'notes design code'],
    [() => rail('pin', 'notes'), 'design code notes'],
    [() => rail('unpin', 'code'), 'design notes'],
  ] as const) {
    assert.equal(here(change).join(' '), after)
    assert.deepEqual(setupOf(e.store), { step: 'done', pins: after.split(' ') })
  }
  assert.deepEqual(
    here(listed).map(({ id, rail }) => `${id}: ${rail}`),
    ['design: pinned', 'code: not pinned', 'logs: always', 'convert: not pinned'],
  )
})

test('a page tells what an extension works with and may reach', async (t) => {
  const { here, looks } = await start(t)
  here(forgetHelpers)
  const before = looks()
  const design = await here(() => page('design'))
  assert.deepEqual(
    design?.works.map(({ id, need, state }) => [id, need, state].join(' ')),
    [
      'claude-code optional ready',
      'codex optional not_installed',
      'figma optional ',
      'github optional ',
    ],
  )
  assert.deepEqual(design.can, ['Does design.task', 'Does design.remove', 'Does design.list'])
  assert.deepEqual(design.reach, {
    internet: 'ours',
    places: [
      'Your work › Design › Shots',
      'Its own place › drafts',
      'The cache › design',
      'Its own tables',
    ],
    functions: 3,
    writes: ['design.remove', 'design.task'],
    deletes: ['design.remove'],
    sends: [],
    spends: ['design.task'],
  })

  await here(() => page('code'))
  assert.equal(looks(), before + 1, 'an answer is good for a minute')
  here(forgetHelpers)
  await here(() => page('code'))
  assert.equal(looks(), before + 2)
})

test('a page of what the person installed says what it declares', async (t) => {
  const { here } = await start(t)
  assert.deepEqual(await here(() => page('downloads')), {
    id: 'downloads',
    about: 'Stranger’s does it',
    can: [],
    works: [],
    ours: false,
    reach: {
      internet: true,
      places: ['Your work › Trips'],
      functions: 1,
      writes: ['downloads.send_it'],
      deletes: [],
      sends: ['downloads.send_it'],
      spends: [],
    },
  })
  assert.equal(await here(() => page('notes')), undefined, 'the person’s own')
  assert.equal(await here(() => page('nobody')), undefined)
})
