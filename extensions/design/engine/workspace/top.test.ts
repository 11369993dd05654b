import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { testFolder, writeIn } from '../test-folder.ts'
import { ensureTop } from './top.ts'

const react = '19.0.0'

test('the person’s part of the shared package stays, but for React’s version', (t) => {
  const top = testFolder(t, {
    'package.json': JSON.stringify({
      name: 'mine',
      scripts: { dev: 'vite --open' },
      dependencies: { react: '^18', lodash: '^4' },
      devDependencies: { vite: '^6' },
    }),
  })
  assert.equal(ensureTop(top, { react })[0], 'package.json')
  const { name, scripts, dependencies, devDependencies, ...more } = JSON.parse(
    readFileSync(join(top, 'package.json'), 'utf8'),
  )
  assert.deepEqual(
    { name, scripts, dependencies, vite: devDependencies.vite, more },
    {
      name: 'mine',
      scripts: { dev: 'vite --open', build: 'vite build' },
      dependencies: { react, 'react-dom': react, lodash: '^4' },
      vite: '^6',
      more: {},
    },
  )
  writeIn(top, 'package.json', '{ half')
  assert.deepEqual(ensureTop(top, { react }), [])
  assert.equal(readFileSync(join(top, 'package.json'), 'utf8'), '{ half')
})

test('an older text of Design’s is brought up to date, the person’s never', (t) => {
  const top = testFolder(t)
  const memo: Record<string, string> = {}
  const memory = {
    get: () => memo,
    set(now: Record<string, string>) {
      Object.assign(memo, now)
    },
  }
  const ensure = (options = {}) => ensureTop(top, { react, ...options })
  const all = ['package.json', 'vite.config.ts', 'tsconfig.json', 'DESIGN.md']
  assert.deepEqual(ensure(), all)
  const guide = readFileSync(join(top, 'DESIGN.md'), 'utf8')
  // A text that is there already counts as Design’s own from then on.
  assert.deepEqual(ensure({ written: memory }), [])
  assert.deepEqual(Object.keys(memo), all.slice(1))

  writeIn(top, 'DESIGN.md', 'foo')
  writeIn(top, 'vite.config.ts', 'foo')
  assert.deepEqual(ensure({ written: memory }), [])
  // As an older app would have left it.
  memo['DESIGN.md'] = '0beec7b5ea3f0fdb'
  assert.deepEqual(ensure({ written: memory }), ['DESIGN.md'])
  assert.equal(readFileSync(join(top, 'DESIGN.md'), 'utf8'), guide)
  assert.equal(readFileSync(join(top, 'vite.config.ts'), 'utf8'), 'foo')
})
