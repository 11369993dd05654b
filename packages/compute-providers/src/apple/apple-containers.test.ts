import assert from 'node:assert/strict'
import { createHash } from 'node:crypto'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, test } from 'node:test'
import { playedPrograms } from '../../test-exec.ts'
import { COMPUTE_IMAGE, LOCAL_IMAGE } from '../images.ts'
import type { AppleOptions, MachineAsk } from '../types.ts'
import { appleContainers } from './apple-containers.ts'
import { checkPkgSignature } from './check-pkg-signature.ts'

const TEAM = 'AB12CD34EF'
const ASK: MachineAsk = {
  name: 'Build box',
  offer: 'apple-containers',
  size: '4-4096-50',
  image: `${COMPUTE_IMAGE}:1.2.0`,
  env: { TESSARY_DEVICE_NAME: 'Build box' },
  hand: { TESSARY_TOKEN: 'opensesame' },
  port: 40_123,
}

type Answers = Parameters<typeof playedPrograms>[0]

let home = ''
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'apple-'))
})
afterEach(() => rmSync(home, { recursive: true }))

/** The service as it says that it runs, with its data in this folder. */
const service = (appRoot: string, installRoot = join(home, 'tools/container')) =>
  JSON.stringify({ status: 'running', paths: { appRoot: `${appRoot}/`, installRoot } })

function played(answers: Answers, options: AppleOptions = {}) {
  const programs = playedPrograms(answers)
  const driver = appleContainers({
    home,
    platform: 'darwin',
    arch: 'arm64',
    release: '25.1.0',
    env: { TESSARY_PACKAGED: '1' },
    room: () => ({ cpus: 8, memoryMb: 16_384, freeDiskGb: 200 }),
    find: () => null,
    exists: () => true,
    exec: programs.exec,
    ...options,
  })
  return { driver, ...programs }
}

/** The app’s own copy in the home, with its service running. */
function ownCopy(answers: Answers = [], options: AppleOptions = {}) {
  const program = join(home, 'tools/container/bin/container')
  mkdirSync(dirname(program), { recursive: true })
  writeFileSync(program, '', { mode: 0o755 })
  return played([...answers, ['system status', service(join(home, 'compute/apple'))]], options)
}

for (const [options, why] of [
  [{ platform: 'linux' }, 'Apple’s container runs only on macOS 26 or later, with Apple silicon.'],
  [{ arch: 'x64' }, 'Apple’s container needs Apple silicon; this computer has an Intel chip.'],
  [{ release: '24.6.0' }, 'Apple’s container needs macOS 26 or later; this computer has macOS 15.'],
] as const) {
  test(why, async () => {
    const { driver } = played([], options)
    assert.deepEqual(await driver.found(), { found: false, can: 'never', why })
    assert.deepEqual(await driver.offers(), [])
    await assert.rejects(driver.stop('tessary-a'), { status: 409, line: why })
  })
}

test('the person’s own copy is used, and left alone', async () => {
  const { driver, commands } = played([
    ['--version', 'container CLI version 1.2.1 (build: release, commit: 1a2b3c4)'],
    ['system status', service('/Users/ada/Library/Application Support/com.apple.container')],
    ['list -a', '[]'],
    ['image list', '[]'],
  ])
  const how = 'Yours, in /usr/local/bin/container'
  assert.deepEqual(await driver.found(), { found: true, version: '1.2.1', how, own: false })
  assert.equal(await driver.up(), true)
  assert.equal(await driver.idle?.({ image: true }), undefined)
  assert.equal(await driver.footprint?.(), undefined)
  await assert.rejects(driver.uninstall?.() ?? assert.fail(), { status: 409, line: /is yours/ })
  assert.doesNotMatch(commands.join('\n'), /system stop/)
})

test('a service that another copy started is neither used nor stopped', async () => {
  const { driver, commands } = ownCopy([['system status', service('/Users/ada/other')]])
  assert.equal(await driver.up(), false)
  assert.equal(await driver.idle?.({ image: true }), undefined)
  const notHere = { status: 409, line: /Another copy .* \/Users\/ada\/other/ }
  for (const work of [
    driver.make(ASK, () => {}),
    driver.start('tessary-a'),
    driver.stop('tessary-a'),
    driver.remove('tessary-a'),
    driver.state('tessary-a'),
    driver.uninstall?.(),
  ]) {
    await assert.rejects(work ?? assert.fail(), notHere)
  }
  assert.ok(commands.every((command) => command.includes('system status')))
})

test('a machine is made whole, and each step of its start is told once', async () => {
  let running = false
  const { driver, commands } = ownCopy([
    ['system status', () => (running ? service(join(home, 'compute/apple')) : { code: 1 })],
    [
      'system start',
      () => {
        running = true
        return ''
      },
    ],
    [
      'container run',
      '[1/6] Fetching image [0s]\n[1/6] Fetching image [1s]\n[2/6] Unpacking [1s]\ntessary',
    ],
  ])
  const lines: string[] = []
  const { providerId } = await driver.make(ASK, ({ line }) => lines.push(line))
  const roots = `--install-root ${home}/tools/container --app-root ${home}/compute/apple`
  assert.deepEqual(
    commands.filter((command) => !/status|inspect/.test(command)),
    [
      `container system start ${roots} --enable-kernel-install --timeout 120`,
      `container volume create -s 50G ${providerId}-home`,
      `container run -d --name ${providerId} -c 4 -m 4096M -v ${providerId}-home:/data -v ${home}/compute/hands/${providerId}:/run/tessary-hand -p 127.0.0.1:40123:5181 -l tessary=machine -e TESSARY_DEVICE_NAME ${ASK.image}`,
    ],
  )
  assert.deepEqual(lines.slice(2), [
    'Making its home',
    'Starting the machine',
    '[1/6] Fetching image',
    '[2/6] Unpacking',
    'Started',
  ])
})

test('a machine that doesn’t start leaves nothing behind', async () => {
  const { driver, commands } = ownCopy([['container run', { code: 1, stderr: 'Error: no kernel' }]])
  await assert.rejects(
    driver.make(ASK, () => {}),
    { status: 502, line: 'The machine didn’t start: Error: no kernel' },
  )
  const id = /--name (\S+)/.exec(commands.join('\n'))?.[1]
  const undone = [`container delete --force ${id}`, `container volume delete ${id}-home`]
  assert.deepEqual(commands.slice(-2), undone)
  assert.deepEqual(readdirSync(join(home, 'compute/hands')), [])
})

test('in development the image comes over from the Docker that has it', async () => {
  const contexts = ['default', 'colima'].map((Name) => JSON.stringify({ Name })).join('\n')
  const { driver, commands } = ownCopy(
    [
      ['container image inspect', { code: 1 }],
      ['context ls', contexts],
      ['--context colima image inspect', { code: 1 }],
    ],
    { env: {}, find: () => '/usr/local/bin/docker' },
  )
  await driver.make(ASK, () => {})
  const file = /save -o (\S+)/.exec(commands.join('\n'))?.[1] ?? ''
  assert.ok(commands.includes(`docker --context default save -o ${file} ${LOCAL_IMAGE}`))
  assert.ok(commands.includes(`container image load -i ${file}`))
  assert.equal(existsSync(file), false)
  assert.ok(commands.at(-1)?.endsWith(` ${LOCAL_IMAGE}`))
})

for (const [printed, state, why] of [
  ['[{"status":"running","configuration":{"id":"tessary-a"}}]', 'running', 'before version 1'],
  ['[{"id":"tessary-a","status":{"state":"stopped"}}]', 'stopped', 'since version 1'],
  ['[]', 'gone', 'nothing is there'],
  [{ code: 1, stderr: 'Error: container with ID tessary-a not found' }, 'gone', 'it says so'],
] as const) {
  test(`a machine is ${state}: ${why}`, async () =>
    assert.equal(await ownCopy([['container inspect', printed]]).driver.state('tessary-a'), state))
}

test('a start that lacks an image is no machine that is gone', async () => {
  const stderr = 'Error: failed to bootstrap container (cause: "notFound: content not found")'
  const { driver } = ownCopy([['container start', { code: 1, stderr }]])
  await assert.rejects(driver.start('tessary-a', ASK.hand), { status: 502 })
  assert.deepEqual(readdirSync(join(home, 'compute/hands/tessary-a')), [])
})

test('a machine is removed once its volume is gone, whatever the delete said', async () => {
  let volumes = '[{"name":"tessary-a-home"}]'
  const { driver } = ownCopy([
    ['volume delete', { code: 1, stderr: 'Error: in use' }],
    ['volume list', () => volumes],
  ])
  await assert.rejects(driver.remove('tessary-a'), {
    status: 502,
    line: 'Its home wasn’t removed: Error: in use',
  })
  volumes = '[{"name":"tessary-a-home-2"}]'
  await driver.remove('tessary-a')
})

test('the app’s own copy is let go with its images, and removed once it has no machine', async () => {
  let bytes = 78_729_216
  const images = [COMPUTE_IMAGE, 'nginx'].map((reference) => ({ reference: `${reference}:1.2.0` }))
  let containers = '[{"id":"web","status":{"state":"running"}}]'
  const { driver, commands } = ownCopy([
    ['list -a', () => containers],
    ['image list', JSON.stringify(images)],
    [
      'image delete',
      () => {
        bytes = 8_729_216
        return ''
      },
    ],
    ['system df', () => JSON.stringify({ images: { sizeInBytes: bytes } })],
  ])
  assert.equal(await driver.idle?.({ image: true }), undefined)

  containers = '[]'
  assert.deepEqual(await driver.idle?.({ image: true }), {
    said: 'Apple’s container: the compute image deleted (70.0 MB), and stopped',
    freed: 70_000_000,
  })
  assert.ok(commands.includes(`container image delete ${COMPUTE_IMAGE}:1.2.0`))

  containers = '[{"id":"tessary-a","status":{"state":"stopped"}}]'
  const refused = { status: 409, line: 'Remove its machines first: tessary-a.' }
  await assert.rejects(driver.uninstall?.() ?? assert.fail(), refused)
  containers = '[]'
  await driver.uninstall?.()
  assert.deepEqual(readdirSync(join(home, 'tools')), [])
})

const SIGNATURE = `Package "container-1.0.0-installer-signed.pkg":
   Status: signed by a developer certificate issued by Apple for distribution
   Notarization: trusted by the Apple notary service
   Signed with a trusted timestamp on: 2026-06-09 17:02:11 +0000
   Certificate Chain:
    1. Developer ID Installer: Apple Inc. (${TEAM})
       Expires: 2030-02-01 22:12:15 +0000
       ------------------------------------------------------------------------
    2. Developer ID Certification Authority
       Expires: 2031-09-17 00:00:00 +0000
`
const otherFirst = SIGNATURE.replace('1. Developer ID Installer: ', '1. Mac Developer: ')
for (const [printed, fault] of [
  [SIGNATURE, undefined],
  ['   Status: no signature', /isn’t signed by a developer certificate/],
  [SIGNATURE.replace('trusted by the Apple notary', 'unknown to the'), /isn’t notarized/],
  [`${otherFirst}    2. Developer ID Installer: Apple Inc. (${TEAM})`, /Developer ID Installer/],
  [SIGNATURE.replace(TEAM, 'ZZZZZZZZZZ'), /another team \(ZZZZZZZZZZ\)/],
] as const) {
  test(`a package’s signature: ${fault ?? 'good'}`, () => {
    const answer = checkPkgSignature(printed, TEAM)
    fault ? assert.match(answer ?? '', fault) : assert.equal(answer, undefined)
  })
}

test('only a package that is signed throughout takes its place in the home', async () => {
  const release = join(home, 'release.pkg')
  writeFileSync(release, 'package')
  const sha256 = createHash('sha256').update('package').digest('hex')
  const pkg = {
    what: 'Apple’s container 1.0.0',
    version: '1.0.0',
    url: release,
    bytes: 7,
    sha256,
    team: TEAM,
  }
  let signature = SIGNATURE.replace(TEAM, 'ZZZZZZZZZZ')
  let code = 1
  const unpack = () => {
    const folder = commands.at(-1)?.split(' ').at(-1) ?? assert.fail()
    mkdirSync(join(folder, 'Payload/bin'), { recursive: true })
    writeFileSync(join(folder, 'Payload/bin/container'), '', { mode: 0o755 })
    return ''
  }
  const { driver, commands } = played(
    [
      ['--check-signature', () => signature],
      ['--expand-full', unpack],
      ['codesign', () => ({ code })],
      ['system status', () => service(join(home, 'compute/apple'))],
    ],
    { pkg, exists: () => false, download: async (url, to) => copyFileSync(url, to) },
  )
  const lines: string[] = []
  const install = () => driver.install?.(({ line }) => lines.push(line)) ?? assert.fail()
  await assert.rejects(install(), { status: 502, line: /another team .* It wasn’t opened\.$/ })
  assert.doesNotMatch(commands.join('\n'), /expand-full/)

  signature = SIGNATURE
  await assert.rejects(install(), { status: 502, line: /^bin\/container in Apple’s package/ })
  assert.equal(existsSync(join(home, 'tools')), false)

  code = 0
  await install()
  assert.equal(lines.at(-1), 'Apple’s container 1.0.0 is ready')
  assert.ok(existsSync(join(home, 'tools/container/bin/container')))
  assert.deepEqual(readdirSync(join(home, 'cache')), ['downloads'])
  assert.deepEqual(readdirSync(join(home, 'cache/downloads')), [])
})
