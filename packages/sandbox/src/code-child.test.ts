import assert from 'node:assert/strict'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { testWall } from '../test-wall.ts'
import { codeChild } from './code-child.ts'
import type { CodeChildOptions } from './types.ts'

/** Runs whatever it is asked, as code that got out of its context would. */
const SCRIPT = `
  import { constants, runInThisContext } from 'node:vm'
  import { answerRequests } from ${JSON.stringify(join(import.meta.dirname, '../child.ts'))}
  const importModuleDynamically = constants.USE_MAIN_CONTEXT_DEFAULT_LOADER
  const run = (code) => runInThisContext(\`(async () => { \${code}\\n})()\`, { importModuleDynamically })
  answerRequests(async (code) => JSON.stringify(await run(code)) ?? '')
`
/** Longer than any answer here takes on a busy computer. */
const LONG = 60_000

const noWall = testWall()

/** A file of the person’s, a folder with another that is given, and the script beside them. */
function scene(t: TestContext) {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'code-')))
  t.after(() => rmSync(folder, { recursive: true }))
  for (const name of ['app', 'given']) mkdirSync(join(folder, name))
  for (const name of ['file', 'given/file']) writeFileSync(join(folder, name), '')
  const script = join(folder, 'app/child.mjs')
  writeFileSync(script, SCRIPT)
  return { folder, script }
}

function started(t: TestContext, options: Partial<CodeChildOptions> = {}) {
  const child = codeChild({ ...scene(t), ...options })
  t.after(() => child.stop())
  return child
}

test('requests are answered in their order; one that fails harms no other', async (t) => {
  process.env.TZ = 'Asia/Tokyo'
  const { ask } = started(t)
  const answers = await Promise.allSettled([
    ask('globalThis.n = 1; await new Promise((done) => setTimeout(done, 50)); return [n]', LONG),
    ask('throw new Error("no such screen")', LONG),
    ask('return n + 1', LONG),
    ask('return [new Date(0).getHours(), process.env.PATH]', LONG),
    ask('return new Function()', LONG),
  ])
  assert.deepEqual(
    answers.map((it) => (it.status === 'fulfilled' ? it.value : it.reason.message)),
    [
      { text: '[1]' },
      'no such screen',
      { text: '2' },
      { text: '[9,null]' },
      'Code generation from strings disallowed for this context',
    ],
  )
})

test('a child that is late or dies is lost; the next request gets a new one', async (t) => {
  const { ask, stop } = started(t)
  await ask('globalThis.told = 1', LONG)
  assert.deepEqual(await ask('for (;;) {}', 300), { lost: 'late' })
  assert.deepEqual(await ask('return typeof told', LONG), { text: '"undefined"' })
  assert.deepEqual(await ask(`'x'.repeat(2 ** 28).split('')`, LONG), { lost: 'died' })
  if (process.platform === 'linux') {
    const buffers = 'const all = []; for (;;) all.push(Buffer.alloc(5e7, 1))'
    assert.deepEqual(await ask(buffers, LONG), { lost: 'died' })
  }
  const long = 'return "x".repeat(2e7)'
  await assert.rejects(ask(long, LONG), /too long/, 'no answer may hold up the engine')

  const waiting = [ask('await new Promise(() => {})', LONG), ask('return 1', LONG)]
  setTimeout(stop, 100)
  assert.deepEqual(await Promise.all(waiting), [{ lost: 'stopped' }, { lost: 'stopped' }])
})

test('a script that doesn’t start says why', async (t) => {
  const { ask } = started(t, { script: join(import.meta.dirname, 'none.ts') })
  await assert.rejects(ask('', LONG), { detail: /Cannot find module .*none\.ts/ })
})

/** What code reaches that got out of its context: behind the wall, and where there is none. */
const ATTEMPTS: Record<string, [code: string, wall: string, none: string]> = {
  'the app’s code': [`fs.readFileSync(ROOT + '/package.json')`, 'done', 'done'],
  'a folder it was given': [`fs.readFileSync(FOLDER + '/given/file')`, 'done', 'done'],
  'the person’s files': [`fs.readFileSync(FOLDER + '/file')`, 'EACCES', 'ERR_ACCESS_DENIED'],
  'writing there': [`fs.writeFileSync(FOLDER + '/given/new', '')`, 'EACCES', 'ERR_ACCESS_DENIED'],
  'a program': [
    `(await import('node:child_process')).execFileSync('/bin/true')`,
    'EACCES',
    'ERR_ACCESS_DENIED',
  ],
  'a connection': [
    `await new Promise((up, down) => net.connect(PORT, '127.0.0.1', up).on('error', down))`,
    'EACCES',
    'done',
  ],
  'its engine': [`process.kill(process.ppid, 0)`, 'EPERM', 'done'],
}

for (const way of ['landlock', null] as const) {
  const skip = way ? noWall : false
  test(`what code reaches ${way ? 'behind the wall' : 'where there is none'}`, {
    skip,
  }, async (t) => {
    const server = createServer((socket) => socket.end()).listen(0, '127.0.0.1')
    t.after(() => server.close())
    await once(server, 'listening')
    const { folder, script } = scene(t)
    const { ask, stop } = codeChild({ script, read: [join(folder, 'given')], way })
    t.after(stop)

    const [root, port] = [
      join(import.meta.dirname, '../../..'),
      (server.address() as AddressInfo).port,
    ]
    const prelude = `const [fs, net] = [await import('node:fs'), await import('node:net')]
      const [FOLDER, ROOT, PORT] = ${JSON.stringify([folder, root, port])}`
    for (const [what, [code, wall, none]] of Object.entries(ATTEMPTS)) {
      const tried = `${prelude}; try { ${code}; return 'done' } catch (error) { return error.code }`
      const became = await ask(tried, LONG)
      assert.deepEqual(became, { text: JSON.stringify(way ? wall : none) }, what)
    }
  })
}
