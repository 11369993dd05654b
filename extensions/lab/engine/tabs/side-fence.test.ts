import assert from 'node:assert/strict'
import { mkdirSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { labWith, put } from '../play/settings/test-lab.ts'
import type { SideState } from '../types/tabs.ts'
import { sideAgent } from './side-agents.ts'
import { sideFence } from './sides.ts'

const PRESS = 'Keeping a file in Documents is the person’s press (⌘S) here.'

const STATE: SideState = {
  kind: 'file',
  tool: 'python',
  name: 'Python',
  program: '',
  where: '',
  state: 'closed',
  path: 'documents/a.py',
}
const CANVAS: SideState = { ...STATE, kind: 'canvas', path: 'documents/plan.excalidraw' }
const NOTES: SideState = {
  ...STATE,
  kind: 'open',
  name: 'Obsidian',
  place: 'documents/Notes',
  ext: 'md',
}

const BESIDE_FILE = 'Beside Python you write documents/a.py only.'
const BESIDE_CANVAS = 'Beside this canvas you write documents/plan.excalidraw only.'
const BESIDE_NOTES = 'Beside Obsidian you write its files only: documents/Notes/….md.'

test('a side agent writes what its tab shows, wherever links and dots lead', (t) =>
  labWith(t, {}, (root) => {
    put(root, 'documents/a.py')
    put(root, 'documents/b.py')
    put(root, 'documents/Notes/a.md')
    mkdirSync(join(root, 'documents/Plans'))
    symlinkSync(join(root, 'documents/b.py'), join(root, 'documents/Notes/out.md'))

    for (const [state, args, refusal] of [
      [STATE, { path: '/documents/a.py' }, undefined],
      [STATE, { path: 'documents/Plans/../a.py' }, undefined],
      [STATE, { path: 'documents/b.py' }, BESIDE_FILE],
      [STATE, { path: 'documents/a.py', fresh: true }, BESIDE_FILE],
      [STATE, { path: 'scratch/python/try.py' }, undefined],
      [STATE, { path: 'scratch/node/try.js' }, BESIDE_FILE],
      [STATE, { path: 'scratch/python/../node/try.js' }, BESIDE_FILE],
      [STATE, { path: 'scratch/python/a.py', into: 'documents', name: 'a.py' }, PRESS],
      [STATE, {}, BESIDE_FILE],
      [{ ...STATE, kind: 'repl' }, { path: 'documents/b.py' }, undefined],
      [CANVAS, { path: 'documents/plan.excalidraw' }, undefined],
      [CANVAS, { path: 'documents/a.py' }, BESIDE_CANVAS],
      [NOTES, { path: 'documents/Notes/new/b.md', fresh: true }, undefined],
      [NOTES, { path: 'documents/Notes/b.txt' }, BESIDE_NOTES],
      [NOTES, { path: 'documents/Notes/out.md' }, BESIDE_NOTES],
      [NOTES, { path: 'documents/Notes/../a.md' }, BESIDE_NOTES],
    ] as const) {
      assert.equal(sideFence(state, 'lab.save_file', args), refusal, JSON.stringify(args))
    }
    assert.equal(sideFence(STATE, 'lab.read_file', { path: 'documents/b.py' }), undefined)

    const args = { name: 'lab.save_file', args: { path: 'documents/b.py' } }
    const context = { agent: '', run: '', state: STATE }
    const { hooks } = sideAgent('file')
    assert.equal(hooks?.beforeCall?.({ id: '1', name: 'call', args }, context), BESIDE_FILE)
  }))
