import assert from 'node:assert/strict'
import { spawnSync } from 'node:child_process'
import { promises, symlinkSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'
import { test } from 'node:test'
import { runningProcesses } from '#packages/os'
import { type Child, type ChildOptions, nextStart, spawnChild, stopChild } from './child.ts'
import { NOTES, noWall, scratch, until, write } from './test-extensions.ts'

test('a child gets its own environment and none of the engine’s, and ends when asked', async (t) => {
  const dir = scratch(t)
  write(dir, {
    'extension.ts': NOTES['extension.ts'],
    'engine/index.ts': `export const engine = {
      start: () => console.log(JSON.stringify(process.env)),
      stop: () => console.log('stopped'),
    }`,
  })
  const log: string[] = []
  const ends: string[] = []
  const options: ChildOptions = {
    id: 'notes',
    dir,
    files: ['extension.ts', 'engine/index.ts'],
    mode: 'run',
    folders: { own: {}, work: {}, cache: {} },
    tmp: join(dir, 'tmp'),
    network: false,
    sandbox: false,
    log: (line) => log.push(line),
    onExit: (_, line) => ends.push(line),
  }
  const child = spawnChild(options)
  assert.equal((await nextStart(child)).t, 'declared')
  assert.equal((await nextStart(child)).t, 'ready')
  stopChild(child)
  await until(() => ends.length > 0)
  assert.deepEqual(ends, ['it ended'])

  const [env = '', ...rest] = log
  assert.deepEqual(rest, ['notes: stopped'])
  assert.deepEqual(JSON.parse(env.replace('notes: ', '')), {
    PATH: '/usr/bin:/bin',
    HOME: dir,
    TMPDIR: join(dir, 'tmp'),
    LANG: 'en_US.UTF-8',
  })

  const gone = spawnChild({ ...options, dir: join(dir, 'gone') })
  const message = await nextStart(gone)
  assert.match(message.t === 'exit' ? message.line : '', /ENOENT/)
})

test('what an extension links below its own folder isn’t opened to it', {
  skip: noWall,
}, async (t) => {
  const dir = scratch(t)
  const beside = scratch(t)
  const keptFolder = join(dir, 'kept')
  write(dir, {
    'engine/index.ts': `import { writeFileSync } from 'node:fs'
      export const engine = { start: ({ folders }) => writeFileSync(folders.own('kept/in') + '/x', '') }`,
    'kept/note': '',
  })
  symlinkSync(beside, join(keptFolder, 'in'))
  const child = spawnChild({
    id: 'notes',
    dir,
    files: ['engine/index.ts'],
    mode: 'run',
    tmp: join(dir, 'tmp'),
    folders: { own: { kept: keptFolder, 'kept/in': join(keptFolder, 'in') }, work: {}, cache: {} },
    network: false,
    sandbox: true,
    log() {},
  })
  t.after(() => stopChild(child, true))
  assert.equal((await nextStart(child)).t, 'declared')
  const message = await nextStart(child)
  assert.match(message.t === 'failed' ? message.line : message.t, /EACCES/)
})

for (const [end, code, more, start] of [
  [
    'ends',
    'stopChild(child, true); process.exit()',
    { sandbox: false, loose: true },
    `const { pid } = require('node:child_process').spawn('sleep', ['30'])
     process.exit = () => {}
     process.on('SIGTERM', () => {})
     setInterval(() => {}, 1000)
     console.log(process.pid, pid)`,
  ],
  [
    'crashes',
    `process.kill(process.pid, 'SIGKILL')`,
    { sandbox: true },
    // In a bare Node.js, which nothing but the wall holds.
    `process.execve(process.execPath, [process.execPath, '-e', "(" + function () {
       const more = require('node:child_process').spawn(process.execPath, ['-e', 'for (;;);'], { detached: true })
       console.log(process.pid, more.pid)
       for (;;);
     } + ")()"], {})`,
  ],
] as const) {
  // Elsewhere nothing but its channel ties an extension to the engine, and a loop never hears it.
  if (more.sandbox && process.platform !== 'linux') continue
  const skip = more.sandbox && noWall
  test(`when the engine’s process ${end}, so does a child, with what it started`, {
    skip,
  }, async (t) => {
    const dir = scratch(t)
    write(dir, {
      'engine/index.ts': `const require = (name) => process.getBuiltinModule(name)
        export const engine = { start() { ${start} } }`,
    })
    const options = {
      id: 'notes',
      dir,
      files: ['engine/index.ts'],
      mode: 'run',
      tmp: join(dir, 'tmp'),
      folders: { own: {}, work: {}, cache: {} },
      network: false,
      ...more,
    }
    const engine = `
      import { spawnChild, stopChild } from ${JSON.stringify(join(import.meta.dirname, 'child.ts'))}
      const log = (line) => { process.stdout.write(line); ${code} }
      const child = spawnChild({ ...${JSON.stringify(options)}, log })`
    const output = spawnSync(process.execPath, ['--input-type=module', '--eval', engine]).stdout
    const pids = (String(output).match(/\d+/g) ?? []).map(Number)
    assert.equal(pids.length, 2)
    await until(async () => !(await runningProcesses()).some(({ pid }) => pids.includes(pid)))
  })
}

test('an extension is ended before a disk is full', async (t) => {
  const dir = scratch(t)
  write(dir, { 'engine/index.ts': 'export const engine = { start() {} }' })
  let free = 1_500_000_000
  const disk = t.mock.method(promises, 'statfs', async () => ({ bavail: free, bsize: 1, files: 0 }))
  syncBuiltinESMExports()
  t.after(() => {
    disk.mock.restore()
    syncBuiltinESMExports()
  })
  const ended = Promise.withResolvers<string>()
  const child = spawnChild({
    id: 'notes',
    dir,
    files: ['engine/index.ts'],
    mode: 'run',
    tmp: join(dir, 'tmp'),
    folders: { own: {}, work: {}, cache: {} },
    network: false,
    sandbox: false,
    log() {},
    onExit: (_, line) => ended.resolve(line),
  })
  assert.equal((await nextStart(child)).t, 'declared')
  assert.equal((await nextStart(child)).t, 'ready')
  // Half of what there was is enough.
  free = 800_000_000
  await until(() => disk.mock.callCount() > 5)
  assert.equal(child.proc?.signalCode, null)
  free = 700_000_000
  assert.equal(await ended.promise, 'there was hardly any room left on the disk')
})

test('a child that says nothing is waited for twenty seconds', async (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const silent = { starts: [] as Child['starts'] } as Child
  const message = nextStart(silent)
  t.mock.timers.tick(20_000)
  assert.deepEqual(await message, { t: 'exit', line: 'it didn’t answer in time' })
})
