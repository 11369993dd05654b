import assert from 'node:assert/strict'
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { readShelf, writeShelf } from '../shelf/shelf-file.ts'
import { hooks } from '../state/hooks.ts'
import { lab, useLab } from '../state/lab.ts'
import type { DetectedTool } from '../types/catalogue.ts'
import type { InstallCommand, PlayView } from '../types/play.ts'
import { install, installOf, installsGoing } from './install.ts'
import { onPath } from './on-path.ts'
import { setToolWay } from './tool-ways.ts'

const APP = join(import.meta.dirname, '../..')

/** A playground in which an install ends when the test says so. */
interface Played {
  root: string
  here: string[]
  started: InstallCommand[]
  end(code: number): Promise<void>
}

async function labWith(t: TestContext, work: (played: Played) => unknown) {
  const home = mkdtempSync(join(tmpdir(), 'lab-install-'))
  const here: string[] = []
  const started: InstallCommand[] = []
  let state: PlayView['state'] = 'open'
  const view = () => ({ state }) as PlayView
  const programOf = (id: string): DetectedTool => ({ id, kind: 'language', found: `/bin/${id}` })
  const brew = { id: 'brew', name: 'Homebrew', present: true, needs: { brew: '/opt/brew' } }
  const prepare = () =>
    useLab({
      install: false,
      detect: () => ({ tools: here.map(programOf), ways: [brew] }),
      inventory: { plan: () => [], atStart: false, watch: false },
    })
  const { e } = await testApp(t, APP, { home, prepare })
  t.mock.method(hooks, 'readTool', view)
  t.mock.method(hooks, 'startInstall', async (_id: string, command: InstallCommand) => {
    started.push(command)
    state = 'open'
    return view()
  })
  t.after(() => rmSync(home, { recursive: true, force: true }))
  async function end(code: number) {
    state = 'ended'
    started.at(-1)?.onEnd({ code, signal: null }, 1000)
    while (installsGoing().length > 0) await new Promise((done) => setTimeout(done, 5))
  }
  await inEngine(e, () => work({ root: lab().root, here, started, end }))
}

test('a tool is installed once, and stands in Tools when it is found then', (t) =>
  labWith(t, async ({ root, here, started, end }) => {
    writeShelf(root, { tools: [], folded: [], off: ['ruby'] })
    const [first, second] = await Promise.all([install('ruby'), install('ruby')])
    assert.deepEqual([first.already, second.already, started.length], [undefined, true, 1])
    assert.equal((await install('ruby')).already, true)
    const { cmd, args, words, to, where } = started[0] as InstallCommand
    assert.deepEqual(
      [cmd, args, words, to, where],
      [
        '/opt/brew',
        ['install', 'ruby'],
        'brew install ruby',
        'brew',
        'Homebrew · on this computer',
      ],
    )
    await end(0)
    assert.match(installOf('ruby')?.why ?? '', /^It ended well, but Ruby isn’t found/)

    await install('ruby')
    await end(3)
    const { state, code, why } = installOf('ruby') ?? {}
    assert.deepEqual({ state, code, why }, { state: 'failed', code: 3, why: undefined })

    await install('ruby')
    here.push('ruby')
    await end(0)
    assert.equal(installOf('ruby')?.state, 'added')
    const { tools, off } = readShelf(root)
    assert.deepEqual([tools.find(({ id }) => id === 'ruby')?.by, off], ['hand', []])

    await install('jq')
    here.push('jq')
    await end(0)
    assert.equal(installOf('jq')?.state, 'added')
    assert.ok(!readShelf(root).tools.some(({ id }) => id === 'jq'), 'a program is no tool of Tools')
  }))

test('a page is opened by whoever asked, and the person’s own words come first', (t) =>
  labWith(t, async ({ root, started }) => {
    assert.match((await install('swift')).link ?? '', /^https:/)
    assert.equal(installOf('swift'), undefined)
    assert.ok(setToolWay('swift', ' make swift ')?.command)
    await install('swift', { way: 'own' })
    assert.match(started[0]?.cmd ?? '', /\/sh$/)
    assert.deepEqual([started[0]?.args, started[0]?.to], [['-c', 'make swift'], 'the script'])
    assert.equal(started[0]?.where, 'your way · on this computer')
    assert.equal(setToolWay('swift', ' '), undefined)
    assert.equal('ways' in readShelf(root), false)

    for (const [id, way, status, message] of [
      ['sing', undefined, 404, 'Lab’s catalogue has no tool “sing”.'],
      ['terminal', undefined, 400, 'Terminal comes with Lab: it is always in Tools.'],
      ['ruby', 'apt', 409, 'Ruby has no way “apt” here: brew, page.'],
      ['excalidraw', undefined, 409, /^No way to install it here yet for Excalidraw: say where/],
    ] as const) {
      await assert.rejects(install(id, way ? { way } : {}), { status, message })
    }
  }))

test('an install that can’t start has failed', (t) =>
  labWith(t, async () => {
    t.mock.method(hooks, 'startInstall', async () => {
      throw new Error('no terminal')
    })
    await assert.rejects(install('ruby'), { message: 'no terminal' })
    const { state, why } = installOf('ruby') ?? {}
    assert.deepEqual({ state, why }, { state: 'failed', why: 'no terminal' })
  }))

test('a program on a PATH is a file that can be started', (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'lab-path-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  mkdirSync(join(folder, 'a/it'), { recursive: true })
  mkdirSync(join(folder, 'b'))
  writeFileSync(join(folder, 'b/it'), '')
  const path = `${folder}/a::${folder}/b`
  assert.equal(onPath('it', path), null)
  chmodSync(join(folder, 'b/it'), 0o755)
  assert.equal(onPath('it', path), join(folder, 'b/it'))
  assert.equal(onPath('/gone/it', path), '/gone/it')
})
