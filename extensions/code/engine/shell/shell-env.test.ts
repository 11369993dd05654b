import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { after, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { codingHelpers } from '#packages/helpers'
import { forgetShell, onPath, shellEnv } from './shell-env.ts'

const scratch = mkdtempSync(join(tmpdir(), 'code-shell-'))
const before = { ...process.env }
after(() => {
  process.env = before
  rmSync(scratch, { recursive: true })
})

/** The person’s shell: a real one that runs `start` first. Each start leaves a line in "asked". */
function shellWith(start: string) {
  const path = join(scratch, 'shell')
  const script = `#!/bin/bash\necho x >> ${path}.asked\n${start}\nexec /bin/bash -c "$4"\n`
  writeFileSync(path, script, { mode: 0o755 })
  writeFileSync(`${path}.asked`, '')
  process.env.SHELL = path
  return { asked: () => readFileSync(`${path}.asked`, 'utf8') }
}

test('the login shell is asked once, and nothing of the engine’s own comes along', async (t) => {
  const { e } = await testApp(t, join(import.meta.dirname, '../..'))
  Object.assign(process.env, { TESSARY_TOKEN: 'ours', ONLY_OURS: '1' })
  const { asked } = shellWith(
    'echo "hello = you"; export PATH=/own:$PATH GH_TOKEN=a=b TESSARY_HOME=/x',
  )
  const [env, again] = await inEngine(e, () => Promise.all([shellEnv(), shellEnv()]))
  const { PATH, GH_TOKEN, TERM, TESSARY_HOME, ONLY_OURS } = env
  assert.deepEqual(
    { PATH, GH_TOKEN, TERM, TESSARY_HOME, ONLY_OURS },
    {
      PATH: '/own:/usr/bin:/bin:/usr/sbin:/sbin',
      GH_TOKEN: 'a=b',
      TERM: 'xterm-256color',
      TESSARY_HOME: undefined,
      ONLY_OURS: undefined,
    },
  )
  assert.equal(again, env)
  assert.equal(asked(), 'x\n')

  shellWith('export TERM=vt100')
  inEngine(e, forgetShell)
  assert.equal((await inEngine(e, shellEnv)).TERM, 'vt100')
})

test('without a PATH from the shell the engine’s own environment stands in', async (t) => {
  const { e } = await testApp(t, join(import.meta.dirname, '../..'))
  Object.assign(process.env, { TESSARY_TOKEN: 'ours', ONLY_OURS: '1', TERM: 'screen' })
  shellWith('unset PATH')
  const { ONLY_OURS, TESSARY_TOKEN, TERM } = await inEngine(e, shellEnv)
  assert.deepEqual(
    { ONLY_OURS, TESSARY_TOKEN, TERM },
    { ONLY_OURS: '1', TESSARY_TOKEN: undefined, TERM: 'xterm-256color' },
  )
})

test('a replayed flow brings its own environment, and no shell is asked', async (t) => {
  const { asked } = shellWith('')
  const helpers = codingHelpers({ home: scratch, shell: { PATH: '/there', TESSARY_X: '1' } })
  const { e } = await testApp(t, join(import.meta.dirname, '../..'), { codingHelpers: helpers })
  assert.deepEqual(await inEngine(e, shellEnv), { PATH: '/there' })
  assert.equal(asked(), '')
})

test('a program on the PATH is a file that may run', () => {
  const folders = ['folder', 'plain', 'real'].map((name) => join(scratch, name))
  const [folder = '', plain = '', real = ''] = folders
  mkdirSync(join(folder, 'claude'), { recursive: true })
  mkdirSync(plain)
  mkdirSync(real)
  writeFileSync(join(plain, 'claude'), '')
  writeFileSync(join(real, 'claude'), '', { mode: 0o755 })
  const PATH = ['', ...folders].join(delimiter)
  assert.equal(onPath('claude', { PATH }), join(real, 'claude'))
  assert.equal(onPath('claude', {}), undefined)
})
