import assert from 'node:assert/strict'
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { fakeClaude } from '../../../../tests/fakes/claude-code/fake-claude.ts'
import { fakeCodex } from '../../../../tests/fakes/codex/fake-codex.ts'
import { codingHelpers } from '../coding-helpers.ts'
import type { SetupJob } from './types.ts'

/** What npm does when it installs Claude Code. */
const INSTALLS = `
mkdir -p node_modules/.bin node_modules/@anthropic-ai/claude-code
echo '{"version":"2.1.294"}' > node_modules/@anthropic-ai/claude-code/package.json
head -c 100000 /dev/zero > node_modules/.bin/claude
chmod +x node_modules/.bin/claude
ln -f node_modules/.bin/claude node_modules/claude.exe`

/** The helpers of a home, with a small script for npm. */
function scratchHelpers(t: TestContext, npm?: string) {
  const home = mkdtempSync(join(tmpdir(), 'catalogue-'))
  const TESSARY_NPM = join(home, 'npm')
  if (npm !== undefined) writeFileSync(TESSARY_NPM, `#!/bin/sh\n${npm}`, { mode: 0o755 })
  const env = { ...process.env, TESSARY_NPM, ANTHROPIC_API_KEY: 'a-key' }
  const helpers = codingHelpers({ home, env })
  t.after(() => {
    helpers.stop()
    rmSync(home, { recursive: true, maxRetries: 5 })
  })
  /** The helper’s job, once it is so. */
  const job = (id: string, is: (job: SetupJob) => unknown = ({ ended }) => ended) =>
    new Promise<SetupJob>((resolve) => {
      const look = () => {
        const job = helpers.setupOf(id)
        if (!job || !is(job)) return
        stop()
        resolve(job)
      }
      const stop = helpers.onSetup(look)
      look()
    })
  return { home, helpers, job }
}

test('npm gets a helper into the home, without the keys of the engine', async (t) => {
  const { home, helpers, job } = scratchHelpers(
    t,
    `${INSTALLS}
echo "$@" > args; env > env
echo 'npm http fetch GET 200 https://npm.example/@anthropic-ai%2fclaude-code 90ms (cache miss)'
echo 'npm http fetch GET 200 https://npm.example/@a/b/-/claude-code-2.1.294.tgz 1432ms' >&2
echo 'npm http fetch GET 200 https://npm.example/c/-/c-linux-x64-1.0.0-rc.1.tgz 87ms'
echo 'npm http fetch GET 404 https://npm.example/d/-/d-1.0.0.tgz 12ms'
echo 'npm warn install-scripts 1 package has scripts'
echo
sleep 0.1
echo 'added 2 packages in 3s'
echo 'Run npm fund for more'`,
  )
  assert.equal(helpers.getIt('claude-code', 'update').doing, 'getting')
  assert.equal(helpers.signIn('claude-code').what, 'update')
  const { lines, ...ended } = await job('claude-code')
  const summary = 'added 2 packages in 3s'
  assert.deepEqual(
    { ...ended, bytes: Math.floor((ended.bytes ?? 0) / 100_000) },
    { doing: '', what: 'update', ended: 'got', version: '2.1.294', bytes: 1, said: summary },
  )
  assert.deepEqual([...lines].sort(), [
    'Asking npm for @anthropic-ai/claude-code…',
    'Got c-linux-x64 1.0.0-rc.1',
    'Got claude-code 2.1.294 · 1.4 s',
    'Run npm fund for more',
    summary,
  ])

  const folder = join(home, 'helpers', 'claude-code')
  assert.equal(
    readFileSync(join(folder, 'args'), 'utf8').trim(),
    `install --prefix ${folder} --loglevel=http --no-fund --no-audit @anthropic-ai/claude-code@latest`,
  )
  const env = readFileSync(join(folder, 'env'), 'utf8')
  assert.match(env, new RegExp(`^npm_config_cache=${join(home, 'cache', 'npm')}$`, 'm'))
  assert.doesNotMatch(env, /a-key/)
  assert.equal(helpers.installed('claude-code')?.bin, join(folder, 'node_modules/.bin/claude'))
})

for (const [why, npm, failed] of [
  [
    'the package isn’t there',
    `echo 'npm error code E404'
echo 'npm error 404 Not Found - GET https://npm.example/x'
echo 'npm error A complete log of this run can be found in: /x/_logs/1.log'
exit 1`,
    {
      line: '404 Not Found - GET https://npm.example/x',
      detail: 'code E404\n404 Not Found - GET https://npm.example/x',
    },
  ],
  ['it says nothing', 'exit 1', { line: 'npm stopped (exit 1) and said nothing.' }],
  ['no errors are marked', 'echo one; echo two; exit 7', { line: 'two' }],
  [
    'it leaves no program, but one that runs on and holds its output',
    'sleep 60 &',
    { line: 'npm finished, but Codex’s program isn’t where npm puts it.' },
  ],
] as const) {
  test(`getting a helper fails when ${why}`, async (t) => {
    const { helpers, job } = scratchHelpers(t, npm)
    helpers.getIt('codex')
    const ended = await job('codex')
    assert.deepEqual({ ended: ended.ended, failed: ended.failed }, { ended: 'failed', failed })
  })
}

test('without npm getting a helper fails at once', (t) => {
  const { helpers } = scratchHelpers(t)
  const { doing, ended, failed } = helpers.getIt('codex')
  assert.deepEqual({ doing, ended }, { doing: '', ended: 'failed' })
  assert.match(failed?.line ?? '', /^npm isn’t in this build\. \S+/)
})

test('a stop ends npm with all that it started', async (t) => {
  const { home, helpers, job } = scratchHelpers(t, '(sleep 1; touch late) &\necho ready; wait')
  helpers.getIt('codex')
  await job('codex', ({ lines }) => lines.includes('ready'))
  helpers.stopSetup('codex')
  assert.equal((await job('codex')).ended, 'stopped')
  await new Promise((resolve) => setTimeout(resolve, 1_300))
  assert.equal(existsSync(join(home, 'helpers', 'codex', 'late')), false)

  helpers.getIt('codex')
  await job('codex', ({ lines }) => lines.includes('ready'))
})

test('Claude Code’s sign-in shows its page and takes the code that the person reads back', async (t) => {
  const { home, helpers, job } = scratchHelpers(t)
  fakeClaude(home)
  assert.throws(() => helpers.answerCode('claude-code', 'a-code'), { status: 400 })
  for (const [code, ended] of [
    ['a-code', { ended: 'signed_in', said: 'Login successful.' }],
    ['wrong', { ended: 'failed', failed: { line: 'That code is wrong.' } }],
  ] as const) {
    helpers.signIn('claude-code')
    const { link, asks } = await job('claude-code', (job) => job.asks)
    assert.deepEqual({ link, asks }, { link: 'https://claude.example/login', asks: true })
    helpers.answerCode('claude-code', code)
    assert.equal(helpers.setupOf('claude-code')?.sent, true)
    const { lines, ...last } = await job('claude-code')
    assert.deepEqual(last, { doing: '', what: 'sign-in', link, asks, ...ended })
  }

  helpers.signIn('claude-code')
  await job('claude-code', ({ asks }) => asks)
  assert.equal(helpers.getIt('claude-code').what, 'sign-in')
  helpers.stopSetup('claude-code')
  assert.equal((await job('claude-code')).ended, 'stopped')
})

test('Codex’s sign-in shows the code for its page', async (t) => {
  const { home, helpers, job } = scratchHelpers(t)
  fakeCodex(home)
  helpers.signIn('codex')
  const { link, code, asks, ended } = await job('codex')
  assert.deepEqual(
    { link, code, asks, ended },
    {
      link: 'https://codex.example/device',
      code: 'AB12-CD34E',
      asks: undefined,
      ended: 'signed_in',
    },
  )
})

for (const id of ['opencode', 'constructor']) {
  test(`the app neither gets nor signs in to ${id}`, (t) => {
    const { helpers } = scratchHelpers(t)
    const refusal = (line: string) => ({ line, status: 400 })
    assert.throws(() => helpers.getIt(id), refusal(`The Tessary doesn’t get ${id}.`))
    assert.throws(() => helpers.signIn(id), refusal(`The Tessary doesn’t sign in to ${id}.`))
  })
}
