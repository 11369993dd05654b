import assert from 'node:assert/strict'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { moveOnto } from './onto-shelf.ts'

test('a crash leaves no name on a shelf that is taken without a card', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'lab-shelf-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const [weights, shelf] = [join(folder, 'm.pkl'), join(folder, 'models')]
  mkdirSync(shelf)
  writeFileSync(weights, 'weights')
  await moveOnto(shelf, weights, 'm/m.pkl', {
    writeCard(files) {
      assert.ok(existsSync(weights) && !existsSync(join(shelf, 'm')))
      files.writeJson('card.json', {})
    },
    rest: () => assert.deepEqual(readdirSync(join(shelf, 'm')).sort(), ['card.json', 'm.pkl']),
  })
  assert.deepEqual(readdirSync(shelf), ['m'])
})
