import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { stampOf } from './stamp.ts'

const root = mkdtempSync(join(tmpdir(), 'store-stamp-'))
after(() => rmSync(root, { recursive: true, force: true }))
mkdirSync(join(root, 'b/deep'), { recursive: true })
for (const [name, text] of [
  ['b/deep/ten', '0123456789'],
  ['b/draft.1.0.tmp', ''],
  ['a', 'a'],
] as const) {
  writeFileSync(join(root, name), text)
}
for (const name of ['b/deep/ten', 'b/deep', 'b', 'a', '']) {
  utimesSync(join(root, name), 1_700_000_000, 1_700_000_000.5)
}

for (const [name, stamp, lines] of [
  ['nothing', stampOf([join(root, 'none')]), []],
  ['files', stampOf([root]), ['/a\t1\t1700000000500', '/b/deep/ten\t10\t1700000000500']],
  ['a file as a source', stampOf([join(root, 'a')]), ['/a\t1\t1700000000500']],
  ['folders', stampOf([root], { folders: 1 }), ['\t1700000000500000', '/b\t1700000000500000']],
] as const) {
  test(`the stamp of ${name}`, () => {
    assert.equal(stamp, lines.map((line) => root + line).join('\n'))
  })
}
