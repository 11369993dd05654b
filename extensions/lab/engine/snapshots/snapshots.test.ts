import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { find } from '#packages/os'
import { makeExperiment } from '../places/workspace.ts'
import { lab } from '../state/lab.ts'
import { BIG, refreshBig } from './big-files.ts'
import { changedBetween, head, restoreTo, snapshot, treeNow } from './snapshots.ts'

process.env.TESSARY_GIT ??= find('git') ?? ''

/** Work in a new experiment’s place. */
async function inNewPlace(t: TestContext, work: (pile: string) => Promise<void>) {
  const home = mkdtempSync(join(tmpdir(), 'lab-snapshots-'))
  const e = engine({ home, quiet: true })
  t.after(() => {
    e.close()
    rmSync(home, { recursive: true, force: true })
  })
  await inEngine(e, async () => {
    const { pile } = await makeExperiment(lab().root, { question: 'Does rain cut sales?' })
    await work(pile)
  })
}

test('a place goes back to a snapshot, with the repositories in it and every byte', (t) =>
  inNewPlace(t, async (pile) => {
    const clone = join(pile, 'clone')
    mkdirSync(clone)
    execFileSync('git', ['init', '-q', clone])
    const files = {
      'clone/a.py': 'print(1)\n',
      'sales.csv': 'a,b\r\n1,2\r\n',
      '.gitignore': '*.log\n',
    }
    writeFileSync(join(pile, '.gitattributes'), '*.csv text eol=lf\n')
    for (const [path, text] of Object.entries(files)) writeFileSync(join(pile, path), text)
    const before = await treeNow(pile)
    const id = await snapshot(pile, 'Lab: after run 0001')
    assert.ok(id)
    assert.equal(await snapshot(pile, 'Lab: after run 0002'), undefined)
    assert.equal(await head(pile), id)

    writeFileSync(join(pile, 'clone/a.py'), 'print(2)\n')
    writeFileSync(join(pile, 'sales.csv'), '')
    writeFileSync(join(pile, 'new.txt'), 'new')
    rmSync(join(pile, '.gitignore'))
    const changes = await changedBetween(pile, before, await treeNow(pile))
    assert.deepEqual(changes, ['.gitignore', 'clone/a.py', 'new.txt', 'sales.csv'])

    const { before: first, after } = await restoreTo(pile, id, 'Lab: back', 'Lab: before')
    assert.ok(first && after)
    for (const [path, text] of Object.entries(files)) {
      assert.equal(readFileSync(join(pile, path), 'utf8'), text, path)
    }
    assert.equal(existsSync(join(pile, 'new.txt')), false)
    assert.equal(await treeNow(pile), before)
    assert.equal(readdirSync(pile).includes('.git'), false)
  }))

test('a file that grew too big stays out of snapshots, and as it is when the place goes back', (t) =>
  inNewPlace(t, async (pile) => {
    const weights = join(pile, ' #weights')
    writeFileSync(weights, 'small')
    const id = await snapshot(pile, 'Lab: after run 0001')
    assert.ok(id)
    truncateSync(weights, BIG)
    assert.deepEqual(await refreshBig(pile), {})
    truncateSync(weights, BIG + 1)
    assert.deepEqual(Object.keys(await refreshBig(pile)), [' #weights'])
    await restoreTo(pile, id, 'Lab: back', 'Lab: before')
    assert.equal(readFileSync(weights).length, BIG + 1)
    assert.deepEqual(await changedBetween(pile, id, await treeNow(pile)), [' #weights'])
  }))
