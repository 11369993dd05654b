import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { find } from '#packages/os'
import { showFile } from '../cards/shown-files.ts'
import { makeExperiment } from '../places/workspace.ts'
import { hooks } from '../state/hooks.ts'
import { lab, useLab } from '../state/lab.ts'
import type { ShelfNode } from '../types/shelf.ts'
import { removeDrafts } from './copy-into.ts'
import { documentsTree, drawersTree, looseOf } from './documents.ts'
import { addDocuments, addDrawer, newDocument } from './new-documents.ts'
import { readShelfFile } from './read-shelf-file.ts'
import { unwatchPlaces, watchPlaces } from './watch-places.ts'

process.env.TESSARY_GIT ??= find('git') ?? ''

const APP = join(import.meta.dirname, '../..')

async function labIn(t: TestContext, work: (root: string) => unknown) {
  const home = mkdtempSync(join(tmpdir(), 'lab-documents-'))
  const prepare = () => useLab({ install: false, inventory: { atStart: false, watch: false } })
  const { e } = await testApp(t, APP, { home, prepare })
  t.after(() => rmSync(home, { recursive: true, force: true }))
  await inEngine(e, () => work(lab().root))
}

function put(root: string, path: string, text: string | Buffer = '') {
  mkdirSync(dirname(join(root, path)), { recursive: true })
  writeFileSync(join(root, path), text)
}

/** As one reads it: a place with what it holds. */
const namesOf = (nodes: ShelfNode[]): unknown[] =>
  nodes.map(({ name, kids }) => (kids ? { [name]: namesOf(kids) } : name))

test('Documents lists places first, counts as people do, and marks experiments', (t) =>
  labIn(t, async (root) => {
    const { id } = await makeExperiment(root, { question: 'Does rain cut sales?' })
    for (const path of [
      'run 10.csv',
      'run 2.csv',
      'b/drizzle.config.ts',
      '.hidden',
      'b/Thumbs.db',
    ]) {
      put(root, `documents/${path}`)
    }
    const tree = await documentsTree(root)
    assert.deepEqual(namesOf(tree), [
      { b: ['drizzle.config.ts'] },
      { Experiments: [{ [id]: ['question.md'] }] },
      'run 2.csv',
      'run 10.csv',
    ])
    assert.equal(tree[0]?.kids?.[0]?.view, 'a Drizzle project')
    const { id: path, experiment, view } = tree[1]?.kids?.[0] ?? {}
    assert.deepEqual(
      { path, experiment, view },
      { path: `documents/Experiments/${id}`, experiment: id, view: 'its experiment' },
    )
  }))

test('links neither repeat what holds them nor lead out of the Lab', (t) =>
  labIn(t, async (root) => {
    const documents = join(root, 'documents')
    put(root, 'documents/a/x.md')
    put(root, 'drawers/old/y.csv')
    symlinkSync('..', join(documents, 'a/up'))
    symlinkSync('/', join(documents, 'a/disk'))
    symlinkSync(join(root, 'drawers/old'), join(documents, 'old'))
    symlinkSync('../../documents', join(root, 'drawers/old/back'))
    symlinkSync('nowhere', join(documents, 'broken'))
    const tree = namesOf(await documentsTree(root))
    assert.deepEqual(tree, [
      { a: [{ disk: [] }, { up: [] }, 'x.md'] },
      { old: [{ back: [] }, 'y.csv'] },
      'broken',
    ])
  }))

test('thousands of links to one big folder don’t fill the memory', (t) =>
  labIn(t, async (root) => {
    for (let n = 0; n < 1000; n++) put(root, `documents/many/${n}.csv`)
    for (let n = 0; n < 100; n++) symlinkSync('many', join(root, `documents/link ${n}`))
    const counts = (await documentsTree(root)).map(({ kids }) => kids?.length)
    assert.equal(counts.filter((length) => length === 1000).length, 21)
    assert.equal(counts.filter((length) => length === 0).length, 80)
  }))

test('a folder that rested is listed anew once something comes into it', (t) =>
  labIn(t, async (root) => {
    put(root, 'drawers/2025/a.csv')
    // A folder’s own time can’t be set back: it must rest for a second.
    await new Promise((done) => setTimeout(done, 1100))
    assert.deepEqual(namesOf(await drawersTree(root)), [{ 2025: ['a.csv'] }])
    assert.deepEqual(namesOf(await drawersTree(root)), [{ 2025: ['a.csv'] }])
    put(root, 'drawers/2025/b.csv')
    assert.deepEqual(namesOf(await drawersTree(root)), [{ 2025: ['a.csv', 'b.csv'] }])
  }))

test('Drawers begins with the shelves that hold something', (t) =>
  labIn(t, async (root) => {
    put(root, 'models/spam/card.json', '{}')
    put(root, 'functions/find_spam/card.json', '{"name":1}')
    put(root, 'drawers/q1.CSV')
    const tree = await drawersTree(root)
    assert.deepEqual(namesOf(tree), [
      { Models: ['spam'] },
      { Functions: ['lab.find_spam'] },
      'q1.CSV',
    ])
    const spam = { id: 'models/spam', name: 'spam', kind: 'model', view: 'its card' }
    assert.deepEqual(tree[0]?.kids, [spam])
    assert.equal(tree[1]?.kids?.[0]?.id, 'functions/find_spam')
    assert.equal(tree[2]?.kind, 'table')
    assert.deepEqual([looseOf('a.GGUF').kind, looseOf('.env').kind], ['model', 'data'])
  }))

test('copies, places and drawers take free names inside their section', (t) =>
  labIn(t, async (root) => {
    const outside = mkdtempSync(join(tmpdir(), 'lab-outside-'))
    t.after(() => rmSync(outside, { recursive: true, force: true }))
    put(outside, 'notes.md', 'new')
    put(outside, 'set/deep/x.csv', '1')
    newDocument('Sales', 'place')
    put(root, 'documents/Sales/notes.md', 'old')
    const files = [join(outside, 'notes.md'), join(outside, 'set')]
    const ids = ['documents/Sales/notes 2.md', 'documents/Sales/set']
    assert.deepEqual(await addDocuments(files, 'documents/Sales'), ids)
    assert.equal(readFileSync(join(root, ids[0] ?? ''), 'utf8'), 'new')
    assert.equal(readFileSync(join(root, `${ids[1]}/deep/x.csv`), 'utf8'), '1')
    assert.deepEqual(await addDocuments([files[0] ?? ''], 'Sales'), ['documents/Sales/notes 3.md'])
    symlinkSync('set', join(outside, 'link'))
    symlinkSync(root, join(outside, 'lab'))
    assert.deepEqual(await addDocuments([join(outside, 'link')]), ['documents/link'])
    assert.equal(readFileSync(join(root, 'documents/link/deep/x.csv'), 'utf8'), '1')

    execFileSync('mkfifo', [join(outside, 'pipe'), join(outside, 'set/pipe')])
    assert.deepEqual(await addDocuments([join(outside, 'set')]), ['documents/set'])
    assert.deepEqual(readdirSync(join(root, 'documents/set')), ['deep'])

    assert.equal(newDocument('plan.md', 'md', 'Sales'), 'documents/Sales/plan.md')
    assert.equal(addDrawer('2025'), 'drawers/2025')
    assert.equal(addDrawer(' q1 ', 'drawers/2025'), 'drawers/2025/q1')

    for (const [work, message] of [
      [() => newDocument('plan.md', 'place', 'Sales'), /^There’s a file “plan.md” there already/],
      [() => newDocument('Sales', 'md'), /^There’s a place “Sales” there already/],
      [() => newDocument('x', 'md', 'Sales/plan.md'), /^There’s no place “Sales\/plan.md”/],
      [() => newDocument('../x', 'md'), /^“..\/x” can’t be a name here/],
      [() => newDocument('x', 'md', '../drawers'), /^“..\/drawers” isn’t inside documents/],
      [() => addDrawer('q1', '2025'), /^There’s a drawer “q1” there already/],
      [() => addDrawer('x', 'gone'), /^There’s no drawer “gone”/],
      [() => addDocuments(['notes.md']), /^“notes.md” isn’t a file on this device/],
      [() => addDocuments([join(outside, 'pipe')]), /pipe” isn’t a file on this device/],
      [() => addDocuments([root]), /^“Lab” holds the place/],
      [() => addDocuments([join(outside, 'lab')]), /^“lab” holds the place/],
    ] as [() => unknown, RegExp][]) {
      await assert.rejects(async () => work(), { message })
    }
  }))

test('a copy that breaks off leaves nothing, also after a quit', (t) =>
  labIn(t, async (root) => {
    const set = join(root, '../set')
    for (let n = 0; n < 200; n++) put(set, `${n}/x.csv`)
    put(root, 'documents/Sales/a.md')
    const copy = addDocuments([set], 'Sales')
    rmSync(join(root, 'documents/Sales'), { recursive: true })
    await assert.rejects(copy, { message: 'There’s no place “Sales” in Documents.' })
    assert.deepEqual([readdirSync(join(root, 'documents')), copiesIn(root)], [[], []])

    put(root, '.adding-a/copy/x.csv')
    await removeDrafts()
    assert.deepEqual(copiesIn(root), [])
  }))

const copiesIn = (root: string) => readdirSync(root).filter((name) => name.startsWith('.'))

test('a file is read as text as far as it is some, and only within the Lab', (t) =>
  labIn(t, async (root) => {
    put(root, 'documents/wide.md', '売'.repeat(100_000))
    put(root, 'documents/long.txt', 'a'.repeat(500_000))
    put(root, 'documents/last.txt', Buffer.from([0x61, 0xff]))
    put(root, 'documents/bad.txt', Buffer.from([0x61, 0xff, 0x61, 0x61, 0x61, 0x61]))
    put(root, 'documents/zero.bin', Buffer.from([0x61, 0]))
    put(root, 'experiments/x/a.md')
    put(root, 'shelf.json', '{}')
    symlinkSync(join(root, 'shelf.json'), join(root, 'documents/link.md'))
    const facts = async (path: string) => {
      const { kind, bytes, text, cut } = await readShelfFile(path)
      return [kind, bytes, text?.length, cut]
    }
    assert.deepEqual(await facts('/documents/wide.md'), ['text', 300_000, 100_000, false])
    assert.deepEqual(await facts('documents/long.txt'), ['text', 500_000, 100_000, true])
    assert.deepEqual(await facts('documents/last.txt'), ['text', 2, 1, false])
    assert.deepEqual(await facts('documents/bad.txt'), ['binary', 6, undefined, undefined])
    assert.deepEqual(await facts('documents/zero.bin'), ['binary', 2, undefined, undefined])
    const { list } = await readShelfFile('documents')
    assert.ok(list?.includes('wide.md') && list.length === 6)
    for (const [path, status] of [
      ['experiments/x/a.md', 400],
      ['documents/../shelf.json', 400],
      ['documents/link.md', 400],
      ['documents/gone', 404],
    ] as const) {
      await assert.rejects(readShelfFile(path), { status }, path)
    }
  }))

test('a change that has no name redraws what cards show', (t) =>
  labIn(t, async (root) => {
    const { id, pile } = await makeExperiment(root, { question: 'Does rain cut sales?' })
    writeFileSync(join(pile, 'a.csv'), 'day\n1\n')
    showFile(id, pile, { path: 'a.csv', title: 'A', kind: 'file', at: 5 })
    await new Promise((done) => setTimeout(done, 700))
    const redraw = Promise.withResolvers<void>()
    lab().e.events.subscribe(({ events }) => {
      if (events.some((event) => event.kind === 'app' && event.what === 'thread')) redraw.resolve()
    })
    // Another folder comes to lie there: what is in it isn’t named.
    renameSync(join(root, 'documents'), join(root, 'away'))
    cpSync(join(root, 'away'), join(root, 'documents'), { recursive: true })
    await redraw.promise
  }))

test('a change in Documents is told to the window and to the automations', (t) =>
  labIn(t, async (root) => {
    const heard = Promise.withResolvers<string[]>()
    t.mock.method(hooks, 'documentsChanged', heard.resolve)
    watchPlaces()
    put(root, 'documents/new.md')
    assert.ok((await heard.promise).includes('new.md'))
    unwatchPlaces()
  }))
