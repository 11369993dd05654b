import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { driverWorld } from '../driver-world.ts'
import { type DockerKit, hasKit, installKit } from './kit.ts'

const scratch = mkdtempSync(join(tmpdir(), 'docker-kit-'))
after(() => rmSync(scratch, { recursive: true }))

/** The three downloads, as their makers pack them. */
function release(version: string): DockerKit {
  const folder = join(scratch, version)
  for (const program of ['colima', 'bin/limactl', 'docker/docker']) {
    mkdirSync(join(folder, program, '..'), { recursive: true })
    writeFileSync(join(folder, program), version, { mode: 0o755 })
  }
  execFileSync('tar', ['-czf', 'lima.tar.gz', 'bin'], { cwd: folder })
  execFileSync('tar', ['-czf', 'docker.tgz', 'docker'], { cwd: folder })
  const pin = (file: string) => {
    const content = readFileSync(join(folder, file))
    const sha256 = createHash('sha256').update(content).digest('hex')
    return { what: file, url: join(folder, file), bytes: content.length, sha256 }
  }
  return { colima: pin('colima'), lima: pin('lima.tar.gz'), docker: pin('docker.tgz') }
}

test('the kit is replaced whole, and a bad download leaves the one before', async () => {
  const home = join(scratch, 'home')
  const download = async (url: string, to: string) => copyFileSync(url, to)
  const world = driverWorld({ home, platform: 'darwin', env: {}, download })
  const versions = () =>
    ['colima/bin/colima', 'lima/bin/limactl', 'docker/docker'].map((program) =>
      readFileSync(join(home, 'tools', program), 'utf8'),
    )

  await installKit(world, release('1.0'), () => {})
  assert.equal(hasKit(world), true)
  const lines: string[] = []
  await installKit(world, release('2.0'), ({ line }) => lines.push(line))
  assert.deepEqual(versions(), ['2.0', '2.0', '2.0'])
  assert.equal(lines.at(-1), 'Docker is ready; its machine starts with the first machine made')
  assert.deepEqual(
    ['cache', 'cache/downloads'].map((folder) => readdirSync(join(home, folder))),
    [['downloads'], []],
  )

  const bad = release('3.0')
  writeFileSync(bad.lima.url, 'no archive')
  bad.lima.sha256 = createHash('sha256').update('no archive').digest('hex')
  const failure = { status: 502, line: /^What the Tessary got didn’t unpack: / }
  await assert.rejects(
    installKit(world, bad, () => {}),
    failure,
  )
  assert.deepEqual(versions(), ['2.0', '2.0', '2.0'])
})
