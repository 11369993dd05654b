import assert from 'node:assert/strict'
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { readShelf, writeShelf } from '../shelf/shelf-file.ts'
import { lab, useLab } from '../state/lab.ts'
import type { CatalogueTool, DetectedTool, Detection } from '../types/catalogue.ts'
import type { LabOptions } from '../types/state.ts'
import { detectTools } from './detect-tools.ts'
import { foundNote, holdFromFill, noteSeen } from './fill-shelf.ts'
import { freshInventory, inventory, inventoryNow, pathChanged } from './inventory.ts'
import { matchInventory } from './match-inventory.ts'
import { watchPath } from './watch-path.ts'

const APP = join(import.meta.dirname, '../../')

function newFolder(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'lab-tools-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

async function labWith(t: TestContext, options: LabOptions, work: () => unknown) {
  const home = mkdtempSync(join(tmpdir(), 'lab-tools-'))
  const prepare = () => useLab({ install: false, inventory: { plan: () => [] }, ...options })
  const { e } = await testApp(t, APP, { home, prepare })
  t.after(() => rmSync(home, { recursive: true, force: true }))
  await inEngine(e, work)
}

const tool = (id: string, more: Partial<CatalogueTool> = {}): CatalogueTool => ({
  id,
  name: id,
  kind: 'language',
  line: '',
  programs: [id],
  version: [id, '--version'],
  install: {},
  ...more,
})

const here = (...ids: string[]): Detection => ({
  tools: ids.map(
    (id): DetectedTool => ({
      id,
      kind: 'language',
      found: `/bin/${id}`,
      version: '1.2',
      via: 'path',
    }),
  ),
  ways: [],
})

test('tools are found on the PATH, in their places, by a module, and with their version', async (t) => {
  const home = newFolder(t)
  const program = (path: string, script: string) => {
    mkdirSync(join(home, path, '..'), { recursive: true })
    writeFileSync(join(home, path), `#!/bin/sh\n${script}\n`)
    chmodSync(join(home, path), 0o755)
  }
  program('bin/one', 'echo; echo " one 1.2.3 "; echo more')
  program('.own/two', 'echo "two 2.0" >&2')
  program('bin/broken', 'echo 9.9; exit 3')
  program('bin/python3', 'case "$2" in *good*) echo 4.5;; *) exit 1;; esac')
  const asks = (module: string) => ['python3', '-c', `import ${module}`]
  const { tools, ways } = await detectTools({
    catalogue: {
      tools: [
        tool('one', { programs: ['zero', 'one'] }),
        tool('two', { places: { linux: ['~/.own'] } }),
        tool('broken'),
        tool('good', { module: 'good', version: asks('good') }),
        tool('bad', { module: 'bad', version: asks('bad') }),
        tool('gone'),
        tool('window', { kind: 'screen', programs: [], starts: { program: 'one' } }),
        tool('elsewhere', { kind: 'screen', programs: [] }),
      ],
      ways: {
        get: { name: 'Get', needs: { linux: ['one', 'two'] }, places: { linux: ['~/.own'] } },
        miss: { name: 'Miss', needs: { linux: ['one', 'gone'] }, admin: true },
        page: { name: 'Page', needs: {} },
      },
    },
    env: { PATH: `${join(home, 'bin')}/:/bin` },
    platform: 'linux',
    home,
  })
  assert.deepEqual(
    tools.map(({ id, found: path, version, via }) => [id, path?.slice(home.length), version, via]),
    [
      ['one', '/bin/one', 'one 1.2.3', 'path'],
      ['two', '/.own/two', 'two 2.0', 'usual'],
      ['broken', '/bin/broken', null, 'path'],
      ['good', '/bin/python3', '4.5', 'module'],
      ['bad', undefined, null, null],
      ['gone', undefined, null, null],
      ['window', '/bin/one', null, 'path'],
      ['elsewhere', undefined, undefined, undefined],
    ],
  )
  assert.deepEqual(
    ways.map(({ id, present, admin }) => [id, present, admin]),
    [
      ['get', true, undefined],
      ['miss', false, true],
    ],
  )
})

test('a manager has brought a program only where it puts its own', () => {
  const install = { linux: { brew: ['brew', 'install', 'jq'] } }
  const ways = { brew: { name: 'Homebrew', needs: {}, places: { linux: ['~/brew/bin'] } } }
  const at = (path: string | null, via: 'path' | 'module' = 'path') => {
    const [row] = matchInventory({
      catalogue: { tools: [tool('jq', { install })], ways },
      detected: [{ id: 'jq', kind: 'language', found: path, version: 'jq-1.6', via }],
      installed: [{ manager: 'brew', package: 'jq', version: '1.7' }],
      system: 'linux',
      home: '/home/me',
      at: 0,
    })
    return [row?.how, row?.version, row?.where]
  }
  assert.deepEqual(at('/home/me/brew/opt/jq/jq'), ['brew', '1.7', '/home/me/brew/opt/jq/jq'])
  assert.deepEqual(at('/usr/bin/jq'), ['path', '1.6', '/usr/bin/jq'])
  assert.deepEqual(at('/usr/bin/python3', 'module'), ['brew', '1.7', '/usr/bin/python3'])
  assert.deepEqual(at(null), ['brew', '1.7', 'brew'])
})

test('what was found stands in Tools, but not what the person took off or what installs', async (t) => {
  let ids = ['python', 'jq', 'duckdb', 'sqlite', 'ruby']
  await labWith(t, { detect: () => here(...ids) }, async () => {
    const { root } = lab()
    writeShelf(root, { tools: [], folded: [], off: ['sqlite'] })
    holdFromFill('ruby', true)
    await inventory()
    const added = () => readShelf(root).tools.map(({ id }) => id)
    assert.deepEqual(added(), ['duckdb', 'excalidraw'])
    assert.match(foundNote() ?? '', /^1 found on this computer, added/)
    assert.deepEqual([noteSeen(), noteSeen(), foundNote()], [true, false, undefined])

    holdFromFill('ruby', false)
    await inventory()
    assert.equal(added().length, 2, 'one inventory lasts for the start')
    ids = ['ruby']
    const { tools } = await freshInventory()
    assert.deepEqual(added(), ['duckdb', 'excalidraw', 'ruby'])
    assert.equal(tools.find(({ id }) => id === 'duckdb')?.found, false)
    assert.equal(foundNote(), undefined)
    assert.equal(inventoryNow()?.tools.length, tools.length)
  })
})

test('a listing that ends with 1 counts when it lists; one that fails is told', async (t) => {
  const options: LabOptions = {
    detect: () => here(),
    inventory: {
      plan: () => ['npm', 'cargo', 'uv'].map((manager) => ({ manager, file: manager, args: [] })),
      async list({ manager }) {
        if (manager === 'uv') throw new Error('no uv')
        const stdout = manager === 'npm' ? '{"dependencies":{"graphqurl":{"version":"1.0"}}}' : ''
        return { code: manager === 'npm' ? 1 : null, stdout, stderr: '' }
      },
    },
  }
  await labWith(t, options, async () => {
    const { managers, tools } = await inventory()
    assert.deepEqual(managers, [
      { manager: 'npm', ok: true, listed: 1 },
      { manager: 'cargo', ok: false, listed: 0, error: 'it ended with no code: stopped' },
      { manager: 'uv', ok: false, listed: 0, error: 'no uv' },
    ])
    assert.equal(tools.find(({ id }) => id === 'graphqurl')?.how, 'npm')
  })
})

test('however often the PATH changes during a taking, one more follows', async (t) => {
  const ends: (() => void)[] = []
  let takings = 0
  const detect = async () => {
    takings += 1
    await new Promise<void>((end) => ends.push(end))
    return here()
  }
  await labWith(t, { detect }, async () => {
    const first = inventory()
    assert.equal(await Promise.race([inventory(), Promise.resolve('going')]), 'going')
    pathChanged()
    pathChanged()
    ends.shift()?.()
    await first
    await new Promise((done) => setTimeout(done, 20))
    assert.equal(takings, 2)
    ends.shift()?.()
    await freshInventoryEnds()
    assert.equal(takings, 3)
  })
  async function freshInventoryEnds() {
    const fresh = freshInventory()
    while (ends.length === 0) await new Promise((done) => setTimeout(done, 5))
    ends.shift()?.()
    await fresh
  }
})

test('a new program on the PATH is seen, but no file that comes and goes, and no log', async (t) => {
  const folder = newFolder(t)
  writeFileSync(join(folder, 'log'), '')
  let takings = 0
  const looked = Promise.withResolvers<void>()
  const options: LabOptions = {
    detect() {
      takings += 1
      looked.resolve()
      return here()
    },
    inventory: {
      plan: () => [],
      pathDirs: [folder, folder, join(folder, 'gone'), ''],
      atStart: false,
    },
  }
  await labWith(t, options, async () => {
    assert.deepEqual(await watchPath(), [folder])
    writeFileSync(join(folder, 'brief'), '')
    rmSync(join(folder, 'brief'))
    writeFileSync(join(folder, 'log'), 'a line')
    await new Promise((done) => setTimeout(done, 800))
    assert.equal(takings, 0)
    writeFileSync(join(folder, 'new'), '')
    await looked.promise
  })
})
