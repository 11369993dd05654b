import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { after, test } from 'node:test'
import { pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { perEngine } from '../per-engine.ts'
import type { Engine } from '../types/engine.ts'
import { filesOf } from './folder-files.ts'
import { foldersHere, load, loadFolder } from './load.ts'
import { partsModule } from './parts-module.ts'

const scratch = mkdtempSync(join(tmpdir(), 'apps-'))
after(() => rmSync(scratch, { recursive: true }))

let roots = 0

/** A folder with these files, each given by its exports. */
function root(files: Record<string, string>) {
  const folder = join(scratch, String(roots++))
  for (const [file, text] of Object.entries({ ...files, 'package.json': '{"type":"module"}' })) {
    mkdirSync(dirname(join(folder, file)), { recursive: true })
    writeFileSync(join(folder, file), text)
  }
  return folder
}

const is = (id: string) => `export const extension = { id: '${id}', name: 'Notes' }`
const fn = (name: string) => `export const fn = { name: '${name}' }`

const BUILT_IN = {
  'core/chat/extension.ts': is('chat'),
  'core/chat/offers/index.ts': `export const offers = [{ item: 'chat' }]`,
  'core/chat/agent/index.ts': `export const agent = { name: 'chat' }`,
  'core/chat/engine/index.ts': `
    import { said } from '../said.ts'
    export const engine = {
      routes() {},
      start(e) { said.push('start'); e.started?.() },
      stop() { said.push('stop') },
    }`,
  'core/chat/said.ts': 'export const said = []',
  'core/chat/functions/read.ts': `import { said } from '../said.ts'
    export const fn = { name: 'chat.read', run: () => said }`,
  'core/chat/functions/change.ts': fn('chat.change'),
  'core/chat/functions/change.test.ts': 'throw new Error("a test is no function")',
  'core/chat/functions/Read.ts': 'throw new Error("nor is this")',
  'connectors/google/connector.ts': `
    export const connector = { id: 'google', name: 'Google', prefixes: ['gmail'] }`,
  'connectors/google/client/index.ts': 'export const client = { key: "connector.google" }',
  'connectors/google/functions/gmail_read.ts': fn('gmail.read'),
  'connectors/src/index.ts': 'throw new Error("no app")',
}

/** What must hold for these apps, wherever their parts come from. */
async function checkBuiltIn(core: string, connector: string) {
  const [chat, google] = await load([core, connector])
  assert(chat?.kind === 'core' && google?.kind === 'connector')
  assert.deepEqual(
    chat.functions.map(({ name }) => name),
    ['chat.change', 'chat.read'],
  )
  assert.deepEqual(chat.agents, [chat.agent])
  assert.deepEqual(google.ways, [])
  assert.equal(google.functions[0]?.name, 'gmail.read')

  const log = chat.functions[1]?.run(undefined, {} as never) as unknown as string[]
  log.length = 0
  const stops: (() => unknown)[] = []
  const e = {
    spaces: { offers: { declare: ({ where }: { where: string }) => log.push(where) } },
    onClose: (stop: () => unknown) => stops.push(stop),
    started: perEngine(() => log.push('in the engine’s hand')),
  }
  await chat.start(e as unknown as Engine)
  for (const stop of stops) stop()
  assert.deepEqual(log, ['app', 'start', 'in the engine’s hand', 'stop'], 'with one copy of said')
}

test('apps load from their folders', async () => {
  const folder = root(BUILT_IN)
  assert.deepEqual(filesOf(join(folder, 'core/chat')), [
    'extension.ts',
    'engine/index.ts',
    'agent/index.ts',
    'offers/index.ts',
    'functions/change.ts',
    'functions/read.ts',
  ])
  assert.equal(filesOf(join(folder, 'core/none')), undefined)
  await checkBuiltIn(
    join(folder, 'core/chat'),
    pathToFileURL(join(folder, 'connectors/google/')).href,
  )
})

test('a built engine takes its apps from its own table alone', async (t) => {
  const folder = root(BUILT_IN)
  const outfile = join(folder, 'built.mjs')
  await build({
    stdin: { contents: partsModule(folder), resolveDir: folder },
    bundle: true,
    format: 'esm',
    platform: 'node',
    outfile,
  })
  t.after(() => {
    globalThis.__tessaryParts = undefined
  })
  await import(pathToFileURL(outfile).href)

  await checkBuiltIn('core/chat', 'connectors/google')
  assert.deepEqual(foldersHere(['core/inbox', 'core/chat']), ['core/chat'])
  const onDisk = join(folder, 'core/chat')
  await assert.rejects(loadFolder(onDisk), { message: `${onDisk}: there is no such folder` })
})

const agents = (list: string) => `export const agent = { name: 'a' }\nexport const agents = ${list}`

for (const [files, line] of [
  [{}, 'there is no such folder'],
  [
    { 'engine/index.ts': 'export const engine = {}' },
    'no extension or connector: not a folder of the shape (README.md "The shape of an extension")',
  ],
  [{ 'extension.ts': 'export {}' }, 'extension exports no `extension`'],
  [
    { 'extension.ts': is('notes'), 'functions/get.ts': 'export const run = 1' },
    'functions/get exports no `fn`',
  ],
  [{ 'extension.ts': is('note') }, "its identity's id is “note”, not the folder's name “notes”"],
  [
    { 'extension.ts': is('notes'), 'functions/get.ts': fn('note.get') },
    "functions/get names its function “note.get”, which doesn't start with “notes.”",
  ],
  ...['[]', '[{}, agent]', '[agent, {}, {}]'].map(
    (list) =>
      [
        { 'extension.ts': is('notes'), 'agent/index.ts': agents(list) },
        'agent/index: `agents` is its `agent` first, then at most one more',
      ] as const,
  ),
] as const) {
  test(`a folder with ${JSON.stringify(files)} doesn’t load`, async () => {
    const entries = Object.entries(files).map(([file, text]) => [`notes/${file}`, text])
    const folder = join(root(Object.fromEntries(entries)), 'notes')
    await assert.rejects(loadFolder(folder), { message: `${folder}: ${line}` })
  })
}
