import assert from 'node:assert/strict'
import {
  closeSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { copyOpenFile } from './copy-open-file.ts'

for (const [platform, isReplaced, why] of [
  ['linux', false, 'by its number'],
  ['linux', true, 'by its number, whatever is at its path'],
  ['darwin', false, 'by a second name'],
  ['darwin', true, 'by its bytes when its path is another file’s'],
] as const) {
  test(`on ${platform} an open program is copied ${why}`, async (t) => {
    const folder = mkdtempSync(join(tmpdir(), 'lab-copy-open-'))
    t.after(() => rmSync(folder, { recursive: true }))
    const [path, to] = [join(folder, 'run'), join(folder, 'copy')]
    writeFileSync(path, 'open', { mode: 0o755 })
    const fd = openSync(path, 'r')
    t.after(() => closeSync(fd))
    if (isReplaced) {
      writeFileSync(join(folder, 'secret'), 'secret')
      renameSync(join(folder, 'secret'), path)
    }

    await copyOpenFile({ fd, path }, to, platform)
    assert.equal(readFileSync(to, 'utf8'), 'open')
    assert.equal(statSync(to).mode & 0o111, 0o111)
    await assert.rejects(copyOpenFile({ fd, path }, to, platform), { code: 'EEXIST' })
    assert.deepEqual(readdirSync(folder), ['copy', 'run'])
  })
}
