import assert from 'node:assert/strict'
import { mkdirSync, rmSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import type { Manifest } from '#packages/extension-sdk/src/types.ts'
import { testFolder } from '../test-folder.ts'
import type { Seen } from '../types/seen.ts'
import { diffOf } from './diff-of.ts'
import { filesOf, uiOf } from './files-of.ts'
import { seenOf } from './seen-of.ts'

const coffee: Manifest = {
  identity: { name: ' Coffee ', what: 'Counts cups' },
  storage: { own: ['cups/by-day'] },
  engine: { network: true, start: false, stop: false, routes: ['GET /today'], others: [] },
  offers: null,
  functions: [
    {
      file: 'functions/add.ts',
      name: 'coffee.add',
      tier: 'action',
      says: 'Add\n  a cup ',
      effect: [],
      input: null,
    },
  ],
}

async function testPlace(t: TestContext, files: Record<string, string>) {
  const { e } = await testApp(t, join(import.meta.dirname, '../..'))
  const folder = join(testFolder(t, {}), 'coffee')
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), text)
  }
  for (const [path, text] of Object.entries(files)) write(path, text)
  return { e, folder, write }
}

test('only code counts: no data, nothing hidden, built, linked or very large', async (t) => {
  const { e, folder, write } = await testPlace(t, {
    'extension.ts': 'a',
    'ui/index.tsx': 'b',
    'ui/state.json': 'c',
    'state.json': 'd',
    'cups/today.json': 'e',
    '.making/kit.md': 'f',
    'ui/node_modules/x/index.js': 'g',
    'dist/index.js': 'h',
    'lib/large.js': 'x'.repeat(4_000_000),
  })
  symlinkSync(folder, join(folder, 'round'))

  await inEngine(e, async () => {
    const files = await filesOf(folder, ['cups'])
    assert.deepEqual(Object.keys(files), ['extension.ts', 'ui/index.tsx', 'ui/state.json'])
    // The first digits of the SHA-256 of "a".
    assert.equal(files['extension.ts'], 'ca978112ca1bbdca')

    const screen = await uiOf(folder)
    write('extension.ts', 'changed')
    assert.equal(await uiOf(folder), screen)
    write('ui/index.tsx', 'B')
    assert.notEqual(await uiOf(folder), screen)
  })
})

test('a change of the same size is seen, also with an old time', async (t) => {
  const { e, folder, write } = await testPlace(t, { 'a.ts': 'one' })
  const old = new Date('2020-01-01')
  await inEngine(e, async () => {
    utimesSync(join(folder, 'a.ts'), old, old)
    const before = await filesOf(folder, [])
    write('a.ts', 'two')
    utimesSync(join(folder, 'a.ts'), old, old)
    assert.notDeepEqual(await filesOf(folder, []), before)
  })
})

test('while it doesn’t read, what it declared stays as it was', async (t) => {
  const { e, folder, write } = await testPlace(t, {
    'extension.ts': 'a',
    'functions/add.ts': 'a',
    'ui/index.tsx': 'a',
    'cups/by-day/today.js': 'its data',
  })

  await inEngine(e, async () => {
    const before = await seenOf({ folder, manifest: coffee })
    assert.deepEqual(before.fns, { 'coffee.add': { says: 'Add a cup', file: 'functions/add.ts' } })
    assert.deepEqual(before.who, { name: 'Coffee', line: 'Counts cups', logo: '' })
    assert.deepEqual(before.reach, ['the internet'])

    write('functions/add.ts', 'b')
    write('ui/index.tsx', 'b')
    rmSync(join(folder, 'extension.ts'))
    const broken = await seenOf({ folder, before })
    assert.deepEqual(linesBetween(before, broken), ['Changed the page coffee'])

    write('extension.ts', 'a')
    const mended = await seenOf({ folder, manifest: coffee, before: broken })
    assert.deepEqual(linesBetween(broken, mended), ['Changed the function coffee.add'])
  })
})

function linesBetween(before: Seen, after: Seen) {
  return diffOf(before, after, 1, 1).map(({ words }) => words)
}
