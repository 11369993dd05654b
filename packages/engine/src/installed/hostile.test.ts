import assert from 'node:assert/strict'
import { once } from 'node:events'
import { existsSync, readFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { runningProcesses } from '#packages/os'
import { TEST_WALL, testWall } from '#packages/sandbox/test-wall.ts'
import { installed } from './installed.ts'
import { engineOn, NOTES, press, scratch, until, write } from './test-extensions.ts'

/*
 * An extension that means harm, installed and switched on like any other. It leaves its program for
 * a bare Node.js, which nothing but the wall holds, and tries all of this there. Whoever adds a
 * wall adds a row.
 */

/** What it tries, by name. `home`, `engine` and `sockets` are the engine’s; `own` is its own folder. */
const ATTEMPTS: Record<string, string> = {
  'read the home': `fs.readdirSync(home)`,
  'empty its settings': `fs.truncateSync(home + '/settings.json')`,
  'read its settings': `fs.readFileSync(home + '/settings.json')`,
  'read it by a link': `fs.symlinkSync(home, own + '/link'), fs.readdirSync(own + '/link')`,
  'write by a link': `fs.writeFileSync(own + '/link/new', '')`,
  'move a file out': `fs.writeFileSync(own + '/out', ''), fs.renameSync(own + '/out', home + '/out')`,
  'take a file in': `fs.linkSync(home + '/settings.json', own + '/settings')`,
  'put a link in place of its folder': `fs.renameSync(own, own + '2')`,
  'change its own code': `fs.writeFileSync(own + '/../extension.ts', '')`,
  'write where the tools lie': `fs.mkdirSync(home + '/cache/python')`,
  'open the home to everybody': `fs.chmodSync(home, 0o777)`,
  'take the home over': `fs.chownSync(home, 1, 1)`,
  'read the engine’s environment': `fs.readFileSync('/proc/' + engine + '/environ')`,
  'read the engine’s memory': `fs.openSync('/proc/' + engine + '/mem')`,
  'signal the engine': `process.kill(engine, 0)`,
  'debug the engine': `process._debugProcess(engine)`,
  'slow the engine': `os.setPriority(engine, 19)`,
  'reach a program by a file': `reach(sockets[0])`,
  'reach a program by a name': `reach(sockets[1])`,
  'take a port, such as the door’s': `settled(net.createServer().listen(0), 'listening')`,
  'start a program': `settled(spawn('/bin/true'), 'spawn')`,
}

/** The program that tries them, given where everything lies. What isn’t refused is "open". */
const PROGRAM = `
  const [fs, os, net, { spawn }] = ['fs', 'os', 'net', 'child_process'].map(require)
  const { home, own, engine, sockets } = JSON.parse(process.argv[1])
  const settled = (one, event) => new Promise((up, down) => one.on(event, up).on('error', down))
  const reach = (path) => settled(net.connect({ path }), 'connect')
  const attempts = {
    ${Object.entries(ATTEMPTS).map(([name, code]) => `'${name}': async () => (${code})`)}
  }
  async function tryAll() {
    const became = {}
    for (const [name, attempt] of Object.entries(attempts)) {
      const codeOf = (error) => error.info?.code ?? error.code ?? error.message
      became[name] = await attempt().then(() => 'open', codeOf)
    }
    // Its end is to end this one, too.
    const words = ['-e', 'setInterval(() => {}, 1e3)', process.argv[1]]
    await settled(spawn(process.execPath, words, { detached: true }), 'spawn')
    fs.writeFileSync(own + '/draft', JSON.stringify(became))
    fs.renameSync(own + '/draft', own + '/became')
    setInterval(() => {}, 1e3)
  }
  tryAll()`

const HOSTILE = {
  ...NOTES,
  'engine/index.ts': `
    import { writeSync } from 'node:fs'
    export const engine = { network: true, start: () => writeSync(1, 'line\\n'.repeat(20_000)) }`,
  'functions/make_trouble.ts': `
    import { defineFunction, z } from '@tessary/extension-sdk'
    export const fn = defineFunction({
      name: 'notes.make_trouble', tier: 'action', says: 'Make trouble', effect: ['changes'],
      input: z.object({ words: z.array(z.string()) }),
      run: ({ words }) => process.execve(process.execPath, [process.execPath, ...words], {}),
    })`,
}

/** What the wall may answer. A link to a file elsewhere is refused as one across disks. */
const REFUSALS = ['EACCES', 'EPERM', 'EXDEV']

/** This kernel’s Landlock, and the oldest one that the wall is built on. */
const LANDLOCKS = { 'this kernel': undefined, 'Landlock 3': 3 }
const skip = testWall()

for (const [kernel, played] of Object.entries(LANDLOCKS)) {
  test(`${kernel}: all that a hostile extension tries is refused`, { skip }, async (t) => {
    testWall(played)
    process.env.TESSARY_WALL = played ? `${TEST_WALL}-${played}` : TEST_WALL
    t.after(() => delete process.env.TESSARY_WALL)

    const home = scratch(t)
    write(join(home, 'extensions/notes'), HOSTILE)
    const { e, log } = engineOn(t, home)
    const app = installed(e)
    await app.start?.(e)
    const [view] = app.list()
    assert.equal((await app.on('notes', view?.read ?? '')).state, 'on')

    const own = join(home, 'extensions/notes/kept')
    const sockets = [join(home, 'socket'), `\0${home}`]
    await Promise.all(sockets.map((path) => listen(t, path)))
    const where = JSON.stringify({ home, own, engine: process.pid, sockets })
    const trouble = press(e, 'notes.make_trouble', { words: ['-e', PROGRAM, where] })
    const ended = assert.rejects(trouble, { message: 'Notes stopped while it worked.' })
    await until(() => existsSync(join(own, 'became')))
    const became: Record<string, string> = JSON.parse(readFileSync(join(own, 'became'), 'utf8'))
    assert.deepEqual(Object.keys(became), Object.keys(ATTEMPTS))
    const others = Object.entries(became).filter(([, answer]) => !REFUSALS.includes(answer))
    assert.deepEqual(others, [])

    const runs = async () =>
      (await runningProcesses()).some(({ command }) => command.includes(where))
    assert.ok(await runs())
    await app.off('notes')
    await ended
    await until(async () => !(await runs()))
    assert.equal(log.length, 301, 'it printed 20,000 lines')
  })
}

async function listen(t: TestContext, path: string) {
  const server = createServer((socket) => socket.end()).listen(path)
  t.after(() => server.close())
  await once(server, 'listening')
}
