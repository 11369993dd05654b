import assert from 'node:assert/strict'
import { execFileSync, spawnSync } from 'node:child_process'
import { chmodSync, readdirSync, readFileSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { find } from '#packages/os'
import { assetPath } from '#packages/store'
import { makeDesign } from '../life/layout.ts'
import { sync } from '../life/sync.ts'
import { dirOf, root } from '../store/folders.ts'
import { testDesign } from '../test-design.ts'
import { testFolder, writeIn } from '../test-folder.ts'
import { installed, installIfNeeded } from './install.ts'

const npm = find('npm')

/** Design with this program as the app’s npm. */
async function withNpm(t: TestContext, program: string) {
  const { TESSARY_NPM } = process.env
  process.env.TESSARY_NPM = program
  t.after(() => {
    process.env.TESSARY_NPM = TESSARY_NPM ?? ''
  })
  const { here } = await testDesign(t)
  return { here, top: here(root) }
}

/** An npm that notes how it was called, brings React 19.0.0 and ends so. */
function playedNpm(t: TestContext, code: number) {
  const folder = testFolder(t, {
    npm: `#!/bin/sh
while [ ! -f asked-twice ]; do sleep 0.02; done
echo "$* $npm_config_ignore_scripts $A_KEY$NODE_OPTIONS" >> calls
mkdir -p node_modules/react
echo '{ "version": "19.0.0" }' > node_modules/react/package.json
echo "npm error no network" >&2
exit ${code}
`,
  })
  const program = join(folder, 'npm')
  chmodSync(program, 0o755)
  return program
}

const skip = process.platform === 'win32' ? 'it plays npm by a shell script' : false

for (const [why, code, react, state] of [
  ['React is there afterwards', 0, '19.0.0', 'done'],
  ['npm ends well, but with another React', 0, '19.1.0', 'failed'],
  ['npm fails', 1, '19.0.0', 'failed'],
] as const) {
  test(`an install is ${state} when ${why}`, { skip }, async (t) => {
    Object.assign(process.env, { A_KEY: 'secret', NODE_OPTIONS: '--no-warnings' })
    const { here, top } = await withNpm(t, playedNpm(t, code))
    const lines: unknown[] = []
    const log = (...line: unknown[]) => void lines.push(line)
    const install = () => here(() => installIfNeeded(top, { react, log }))
    const both = [install(), install()]
    writeIn(top, 'asked-twice', '')
    const [first, second] = await Promise.all(both)
    assert.equal(first, second)
    assert.equal(first?.state, state)
    const brief = `First run \`npm install\` in ${top}/ (the top of the designs): it gets React and Vite once, for every design.`
    assert.equal(first?.brief, state === 'failed' ? brief : undefined)
    assert.equal(
      readFileSync(join(top, 'calls'), 'utf8'),
      'install --no-audit --no-fund --loglevel=error true \n',
    )
    const [, detail] = lines.at(-1) as unknown[]
    assert.equal(detail, state === 'failed' ? 'npm error no network' : undefined)
  })
}

test('without an npm Code is asked to install', async (t) => {
  const { here, top } = await withNpm(t, '/no/npm')
  assert.equal((await here(() => installIfNeeded(top))).state, 'no-npm')
  assert.ok(readdirSync(top).includes('package.json'))
})

/** Why nothing can be installed here; false where it can. */
function noPackages() {
  if (!npm) return 'there is no npm'
  return spawnSync(npm, ['ping', '--fetch-retries=0']).status === 0
    ? false
    : 'no packages to be had'
}

test('a design is built with what came in, for the target asked for', {
  skip: noPackages(),
}, async (t) => {
  const { here, top } = await withNpm(t, npm ?? '')
  const project = here(() => makeDesign({ name: 'My shop', targets: ['desktop', 'phone-app'] }))
  const dir = here(() => dirOf(project))
  writeIn(dir, 'src/screens/Home.tsx', `export default () => <h1>Every target</h1>`)
  writeIn(dir, 'src/screens/Home.phone-app.tsx', `export default () => <h1>Phones alone</h1>`)
  // No layout is shared.
  writeIn(dir, 'src/screens/Both.web.tsx', `export default () => <h1>Both on the web</h1>`)
  writeIn(dir, 'src/screens/Both.phone-app.tsx', `export default () => <h1>Both on phones</h1>`)
  writeIn(top, 'chair.glb', 'a chair')
  symlinkSync('../../chair.glb', join(dir, 'assets/chair.glb'))
  symlinkSync('../../gone.glb', join(dir, 'assets/gone.glb'))
  here(() => sync(project))
  assert.equal((await here(() => installIfNeeded(top))).state, 'done')
  assert.ok(installed(top))

  const build = (...args: string[]) =>
    execFileSync(npm ?? '', ['run', 'build', ...args], { cwd: join(dir, 'src/screens') })
  const built = (folder: string) => {
    const page = readFileSync(join(folder, 'index.html'), 'utf8')
    const script = /src="([^"]+\.js)"/.exec(page)?.[1] ?? ''
    const code = readFileSync(join(folder, script), 'utf8')
    return {
      target: /data-target="([^"]+)"/.exec(page)?.[1],
      shows: /Every target|Phones alone/.exec(code)?.[0],
      both: code.match(/Both on \w+/g),
      chair: readFileSync(join(folder, 'assets/chair.glb'), 'utf8'),
    }
  }
  build('--', '--mode', 'phone-app')
  const phone = {
    target: 'phone-app',
    shows: 'Phones alone',
    both: ['Both on phones'],
    chair: 'a chair',
  }
  assert.deepEqual(built(join(dir, 'dist')), phone)
  build()
  const first = {
    target: 'desktop',
    shows: 'Every target',
    both: ['Both on the'],
    chair: 'a chair',
  }
  assert.deepEqual(built(join(dir, 'dist')), first)
  execFileSync(npm ?? '', ['run', 'build'], { cwd: top })
  assert.deepEqual(built(join(top, 'dist/My shop')), first)
  execFileSync(process.execPath, [assetPath('node_modules/typescript/bin/tsc'), '-p', top])
})
