import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { shownPath } from '#packages/os'
import { attachOf, folderOf, fullPath } from './paths.ts'

const scratch = realpathSync(mkdtempSync(join(tmpdir(), 'code-paths-')))
const home = join(scratch, 'ada')
const shop = join(home, 'shop')
mkdirSync(join(shop, 'docs'), { recursive: true })
symlinkSync(home, join(scratch, 'link'))
const before = process.env.HOME
process.env.HOME = join(scratch, 'link')
after(() => {
  process.env.HOME = before
  rmSync(scratch, { recursive: true })
})

test('a path is shown from the home, also from where the home really lies', () => {
  assert.deepEqual(
    [fullPath(' ~/shop/ '), shop, join(scratch, 'adam'), fullPath('~')].map(shownPath),
    ['~/shop', '~/shop', join(scratch, 'adam'), '~'],
  )
})

for (const [what, path, said] of [
  ['nothing', '~/nothing', 'There is no folder at ~/nothing.'],
  ['the home', '~', 'That is a whole drive or your home. Pick a place inside it.'],
  [
    'where the home really lies',
    home,
    'That is a whole drive or your home. Pick a place inside it.',
  ],
  ['a whole drive', '/', 'That is a whole drive or your home. Pick a place inside it.'],
  [
    'the project’s own',
    '~/shop',
    'That is the project’s own folder: the helper works there already.',
  ],
] as const) {
  test(`one more folder can’t be ${what}`, () => {
    assert.throws(() => folderOf(path, { folder: shop }), { status: 400, line: said })
  })
}

test('files that go with words: pictures apart, each once, none that is missing', () => {
  writeFileSync(join(home, 'Logo.PNG'), '')
  writeFileSync(join(home, 'notes.txt'), '')
  const logo = fullPath('~/Logo.PNG')
  assert.deepEqual(attachOf(['~/Logo.PNG', ' ', '~/notes.txt', logo]), {
    files: [fullPath('~/notes.txt')],
    images: [logo],
  })
  assert.throws(() => attachOf(['~/shop']), { line: 'There is no file at ~/shop.' })
})
