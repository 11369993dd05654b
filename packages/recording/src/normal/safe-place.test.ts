import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { safePlace } from './safe-place.ts'

const dir = realpathSync(mkdtempSync(join(tmpdir(), 'safe-')))
after(() => rmSync(dir, { recursive: true }))
const home = join(dir, 'home')
mkdirSync(join(home, 'in'), { recursive: true })
mkdirSync(join(dir, 'home-2'))
symlinkSync(join(dir, 'home-2'), join(home, 'out'))
symlinkSync(join(dir, 'nowhere'), join(home, 'broken'))
symlinkSync(home, join(dir, 'link'))

for (const [path, folder, safe] of [
  ['in/new/a.txt', home, true],
  [join(home, '..a'), home, true],
  [join(home, 'in/a'), join(dir, 'link'), true],
  [join(dir, 'link/in/a'), join(dir, 'link'), true],
  [join(dir, 'other/a'), home, true],
  [home, home, false],
  ['../home-2/a', home, false],
  [join(dir, 'home-2/a'), home, false],
  ['out/a', home, false],
  ['broken', home, false],
  ['in/a\0', home, false],
] as const) {
  test(`${JSON.stringify(path.replace(dir, ''))} is ${safe ? 'safe' : 'refused'}`, () => {
    assert.equal(safePlace(path, [folder, join(dir, 'other')]) !== undefined, safe)
  })
}
