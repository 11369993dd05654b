import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { lab, useLab } from '../state/lab.ts'
import { catalogueStates } from '../tools/catalogue-states.ts'
import { inventory } from '../tools/inventory.ts'
import type { DetectedTool } from '../types/catalogue.ts'
import { addTool, foldSection, removeTool } from './sections.ts'
import { shelfBody } from './shelf-body.ts'
import { readShelf, writeShelf } from './shelf-file.ts'

const APP = join(import.meta.dirname, '../..')

const programOf = (id: string): DetectedTool => ({
  id,
  kind: 'language',
  found: `/bin/${id}`,
  version: '1.2',
  via: 'path',
})

async function labWith(t: TestContext, ids: string[], work: (root: string) => unknown) {
  const home = mkdtempSync(join(tmpdir(), 'lab-shelf-'))
  const prepare = () =>
    useLab({
      install: false,
      detect: () => ({ tools: ids.map(programOf), ways: [] }),
      appNode: () => 'v24.1.0',
      inventory: { plan: () => [], atStart: false, watch: false },
    })
  const { e } = await testApp(t, APP, { home, prepare })
  t.after(() => rmSync(home, { recursive: true, force: true }))
  await inEngine(e, () => work(lab().root))
}

test('the Shelf shows the tools that were found before those added by hand', (t) =>
  labWith(t, ['duckdb', 'ruby'], async (root) => {
    const added = '2027-01-01'
    writeShelf(root, {
      tools: [
        { id: 'ruby', added, by: 'hand' },
        { id: 'deno', added, by: 'hand' },
        { id: 'python', added, by: 'hand' },
      ],
      folded: ['documents'],
      off: [],
    })
    for (const name of ['duckdb', 'mine']) {
      mkdirSync(join(root, 'tools', name), { recursive: true })
      const card = { name, experiment: 'rain', kept: added }
      writeFileSync(join(root, 'tools', name, 'card.json'), JSON.stringify(card))
    }
    mkdirSync(join(root, 'tools/by-hand'))
    writeFileSync(join(root, 'tools/by-hand/card.json'), '{}')
    await inventory()
    const { tools, folded, note, documents } = await shelfBody()
    assert.deepEqual(
      tools.slice(1).map(({ id, version, from, gone }) => [id, version, gone ?? from]),
      [
        ['python', '3.12', 'app'],
        ['node', '24.1.0', 'app'],
        ['duckdb', '1.2', 'catalogue'],
        ['excalidraw', '', 'catalogue'],
        ['ruby', '1.2', 'catalogue'],
        ['deno', 'not found now', true],
        ['mine', '', 'shelf'],
        ['by-hand', '', 'shelf'],
      ],
    )
    assert.equal(tools.at(-1)?.line, 'On the tools shelf')
    assert.deepEqual([folded, documents], [['documents'], []])
    assert.match(note ?? '', /^1 found on this computer/)

    const states = new Map((await catalogueStates()).map((state) => [state.id, state]))
    assert.equal(states.get('deno')?.gone, true)
    assert.equal(states.get('ruby')?.state, 'added')
    assert.equal(states.get('bun')?.state, 'missing')
    assert.equal(states.get('bun')?.ways?.way?.id, 'page')
    assert.equal(states.has('jq'), false)
  }))

test('sections fold in their own order', (t) =>
  labWith(t, [], () => {
    foldSection('drawers', true)
    assert.deepEqual(foldSection('documents', true), ['documents', 'drawers'])
    assert.deepEqual(foldSection('tools', true), ['tools', 'documents', 'drawers'])
    assert.deepEqual(foldSection('documents', false), ['tools', 'drawers'])
    assert.throws(() => foldSection('shelf', true), { status: 400 })
  }))

test('a tool that the person takes off stays off until they add it', (t) =>
  labWith(t, ['duckdb', 'python'], async (root) => {
    const was = (id: string) => removeTool(id).was
    assert.deepEqual([was('duckdb'), was('duckdb'), was('unknown')], [false, false, false])
    assert.deepEqual(readShelf(root).off, ['duckdb'])
    await inventory()
    assert.deepEqual(
      readShelf(root).tools.map(({ id }) => id),
      ['excalidraw'],
    )

    const add = async (id: string) => (await addTool(id)).already
    assert.deepEqual(
      [await add('duckdb'), await add('duckdb'), await add('python')],
      [false, true, true],
    )
    assert.deepEqual(readShelf(root).off, [])
    assert.equal(was('duckdb'), true)
    for (const [id, status] of [
      ['sing', 404],
      ['jq', 400],
      ['node', 409],
    ] as const) {
      await assert.rejects(addTool(id), { status }, id)
    }
    assert.throws(() => removeTool('terminal'), { status: 400 })
  }))
