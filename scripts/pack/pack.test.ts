import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { openShell } from '../../tests/shell/open-shell.ts'
import { layOutArchive, layOutResources } from './lay-out.ts'
import { packApp } from './pack-app.ts'

function folderFor(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-pack-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

/** Texts that are read, and a script that is bundled, from the app’s own files. */
const READS_ITS_FILES = `
const { kitText } = await import('./extensions/apps/agent/kit/kit-text.ts')
const { viewerScript } = await import('./extensions/threed/engine/viewer/viewer-script.ts')
console.log(JSON.stringify([kitText(), await viewerScript()].map((text) => text.length > 10_000)))
process.exit()`

test('the packed app runs wherever it was moved', async (t) => {
  const folder = folderFor(t)
  const built = join(folder, 'built')
  await layOutArchive(join(built, 'archive'))
  await layOutResources(join(built, 'resources'))
  const moved = join(folder, 'The Tessary, moved')
  renameSync(built, moved)

  const resources = join(moved, 'resources')
  const paths = {
    user: homedir(),
    desktop: homedir(),
    temp: tmpdir(),
    program: process.execPath,
    resources,
    shell: join(moved, 'archive'),
  }
  const shell = await openShell(t, {}, { packaged: true, paths })
  const { url, token } = await shell.door()
  const answer = await fetch(`${url}/setup`, { headers: { authorization: `Bearer ${token}` } })
  assert.equal(answer.status, 200)
  await (await shell.page()).getByRole('navigation').first().waitFor()

  const node = join(resources, 'tools/node/bin/node')
  const env = { TESSARY_ROOT: resources, TESSARY_PACKAGED: '1' }
  const script = ['--no-warnings', '--input-type=module', '-e', READS_ITS_FILES]
  const read = execFileSync(node, script, { cwd: resources, env, encoding: 'utf8' })
  assert.deepEqual(JSON.parse(read), [true, true])
})

const HAS_BUILDER = existsSync(join(import.meta.dirname, 'node_modules/electron-builder'))
const skip = HAS_BUILDER ? false : '`npm run pack` brings the builder'

test('the builder lays all out, and shuts what pages from the disk may do', { skip }, async (t) => {
  const folder = folderFor(t)
  const platform = join(folder, 'platform')
  mkdirSync(platform)
  // Of the platform’s program it needs only the wire of the fuses.
  const mark = 'dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\u0001\u0009'
  writeFileSync(join(platform, 'electron'), `${mark}000000010`, { mode: 0o755 })

  const output = join(folder, 'output')
  await packApp({ output, targets: ['dir'], electronDist: platform, env: {} })
  const app = join(output, 'linux-unpacked')
  assert.equal(readFileSync(join(app, 'the-tessary'), 'utf8'), `${mark}100000000`)
  const files = readdirSync(join(app, 'resources'))
  const missing = ['app.asar', '.cache', 'node_modules', 'packages', 'signing.json', 'tools']
  assert.deepEqual(
    missing.filter((name) => !files.includes(name)),
    [],
  )
})
