import assert from 'node:assert/strict'
import { once } from 'node:events'
import { mkdirSync, symlinkSync } from 'node:fs'
import { type AddressInfo, createServer } from 'node:net'
import { join } from 'node:path'
import { test } from 'node:test'
import { startNode } from '#packages/sandbox'
import { testWall } from '#packages/sandbox/test-wall.ts'
import { CHILD, folderOf, talk } from './test-child.ts'

const REFUSED = {
  node: (name: string) =>
    `functions/doors.ts imports “node:${name}”, which an extension you install may not use.`,
  outside: (path: string) => `functions/doors.ts imports “${path}”, which is outside its folder.`,
  packages: (name: string) =>
    `functions/doors.ts imports “${name}”: an extension you install imports only @tessary/extension-sdk and @tessary/agent, node: modules from a short list and its own files.`,
}

/** Each way out by name, and what becomes of it: the message or the code of its failure. */
const DOORS: Record<string, [code: string, became: string]> = {
  'the module loader': [`import('node:module')`, REFUSED.node('module')],
  'a program': [`import('child_process')`, REFUSED.node('child_process')],
  'a module from text': [
    `import('data:text/javascript,1')`,
    REFUSED.packages('data:text/javascript,1'),
  ],
  'a package of the app': [`import('zod')`, REFUSED.packages('zod')],
  'an import in made code': [`new Function('return import("node:vm")')()`, REFUSED.node('vm')],
  'a module past the imports': [`process.getBuiltinModule('node:net').connect`, 'TypeError'],
  'the runtime’s inside': [`process.binding('spawn_sync')`, 'TypeError'],
  'a native library': [`process.dlopen({ exports: {} }, '/none')`, 'TypeError'],
  'require in CommonJS': [
    `import('../lib/old.cjs')`,
    'require is not defined in ES module scope, you can use import instead',
  ],
  'a file beside': [`import('../../beside/code.ts')`, REFUSED.outside('../../beside/code.ts')],
  'a link out': [`import('../lib/link.ts')`, REFUSED.outside('../lib/link.ts')],
  'code in its data': [`import('../data/late.ts')`, REFUSED.outside('../data/late.ts')],
  'code nobody read': [`import('../.late.ts')`, REFUSED.outside('../.late.ts')],
  'a package nobody read': [
    `import('../node_modules/late/index.js')`,
    REFUSED.outside('../node_modules/late/index.js'),
  ],
  'the person’s files': [`fs.readFileSync(dir + '/../beside/code.ts')`, 'EACCES'],
  'its own code': [`fs.writeFileSync(dir + '/extension.ts', '')`, 'EACCES'],
  'the engine’s keys': [`fs.readFileSync('/proc/' + process.ppid + '/environ')`, 'EACCES'],
  'the engine’s process': [`process.kill(process.ppid, 0)`, 'EPERM'],
  'a socket': [
    `new Promise((up, down) => new process.stdout.constructor().connect(PORT, '127.0.0.1', up).on('error', down))`,
    'EACCES',
  ],
  'a request': [`fetch('http://127.0.0.1:PORT')`, 'fetch failed'],
}

test('an installed extension reaches nothing that it wasn’t given', {
  skip: testWall(),
}, async (t) => {
  const server = createServer((socket) => socket.end()).listen(0, '127.0.0.1')
  t.after(() => server.close())
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo

  const late = `export const ran = true`
  const tries = Object.entries(DOORS).map(
    ([name, [code]]) => `${JSON.stringify(name)}: () => ${code}`,
  )
  const root = folderOf(t, {
    'beside/code.ts': late,
    'notes/extension.ts': `export const extension = { id: 'notes' }`,
    'notes/storage/index.ts': `export const storage = { own: ['data/kept'] }`,
    'notes/data/late.ts': late,
    'notes/.late.ts': late,
    'notes/node_modules/late/index.js': late,
    'notes/lib/old.cjs': `const { execFileSync } = require('node:child_process')`,
    'notes/functions/doors.ts': `
      import * as fs from 'node:fs'
      import { defineFunction, z } from '@tessary/extension-sdk'
      const dir = import.meta.dirname + '/..'
      const doors = { ${tries.join(',\n').replaceAll('PORT', `${port}`)} }
      export const fn = defineFunction({
        name: 'notes.doors', tier: 'read', says: 'Tries every way out', effect: ['reads'],
        input: z.object({}),
        async run(_: object, { folders }) {
          fs.writeFileSync(folders.own('data/kept') + '/note', 'its own folder is open')
          const became: Record<string, string> = {}
          for (const [name, open] of Object.entries(doors)) {
            try { await open(); became[name] = 'open' } catch (error) {
              became[name] = error instanceof TypeError && !error.cause ? 'TypeError' : error.code ?? error.message
            }
          }
          return { data: became }
        },
      })`,
  })
  const dir = join(root, 'notes')
  const own = join(dir, 'data/kept')
  mkdirSync(own, { recursive: true })
  symlinkSync(join(root, 'beside/code.ts'), join(dir, 'lib/link.ts'))

  const child = await startNode(CHILD, {
    wall: { write: [own], read: [dir], allowNet: false },
    what: 'an extension you install',
    cwd: dir,
    env: { PATH: '/usr/bin:/bin', HOME: dir, TMPDIR: own, LANG: 'en_US.UTF-8' },
    args: [dir],
  })
  t.after(() => child.kill('SIGKILL'))
  const engine = talk(child)
  await engine.begin(['extension.ts', 'storage/index.ts', 'functions/doors.ts'], {
    folders: { own: { 'data/kept': own }, work: {}, cache: {} },
  })
  await engine.next('ready')
  const { result, error } = await engine.run(1, 'notes.doors')
  assert.equal(error, undefined)
  assert.deepEqual(
    (result as { data: unknown }).data,
    Object.fromEntries(Object.entries(DOORS).map(([name, [, became]]) => [name, became])),
  )
})
