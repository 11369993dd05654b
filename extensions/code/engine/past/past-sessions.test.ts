import assert from 'node:assert/strict'
import {
  appendFileSync,
  mkdirSync,
  mkdtempSync,
  realpathSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { testCode } from '../test-code.ts'
import { pastOf } from './past-sessions.ts'

/** A home in which the helpers kept sessions of the folder "shop". */
function keptHome(t: TestContext) {
  const home = realpathSync(mkdtempSync(join(tmpdir(), 'past-')))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  const folder = join(home, 'shop')
  mkdirSync(folder)
  const projects = join(home, '.claude', 'projects')
  return {
    home,
    folder,
    env: { HOME: home },
    /** Writes lines into one of Claude Code’s files, and returns its path. */
    claude(id: string, lines: (object | string)[], of = folder) {
      return written(join(projects, of.replace(/[^a-z\d]/gi, '-'), `${id}.jsonl`), lines)
    },
    codex(id: string, lines: object[], sessions = join(home, '.codex', 'sessions')) {
      return written(join(sessions, '2026', '03', '01', `rollout-${id}.jsonl`), lines)
    },
  }
}

function written(file: string, lines: (object | string)[]): string {
  mkdirSync(dirname(file), { recursive: true })
  const texts = lines.map((line) => (typeof line === 'string' ? line : `${JSON.stringify(line)}\n`))
  writeFileSync(file, texts.join(''))
  return file
}

const timestamp = '2026-03-01T10:00:00.000Z'
const userLine = (content: unknown, more: object = {}) => ({
  type: 'user',
  timestamp,
  message: { role: 'user', content },
  ...more,
})
const meta = (id: string, cwd?: string) => ({
  type: 'session_meta',
  payload: { id, cwd, timestamp },
})
const prompt = (message: string) => ({
  type: 'event_msg',
  payload: { type: 'user_message', message },
})

test('a folder’s past sessions begin with the person’s own words', async (t) => {
  const { here } = await testCode(t)
  const { home, folder, env, claude, codex } = keptHome(t)
  const cart = claude('a', [
    'no JSON\n',
    userLine('Left out', { isMeta: true, cwd: folder }),
    userLine('<command-name>/clear</command-name>'),
    userLine([
      { type: 'text', text: '<system-reminder>Be kind</system-reminder>' },
      { type: 'text', text: 'Make\na cart' },
    ]),
    userLine('And more'),
  ])
  claude('elsewhere', [userLine('Same name', { cwd: join(home, 'other') })])
  claude('--version', [userLine('No id')])
  const fix = codex('b', [prompt('Too early'), meta('b', `${folder}/`), prompt('Fix it')])
  codex('c', [meta('c'), prompt('No folder')])
  utimesSync(cart, 1, 1)
  utimesSync(fix, 2, 2)

  const past = await here(() => pastOf([folder], env, { wait: true }))
  const startedAt = Date.parse(timestamp)
  assert.deepEqual(past.get(folder), [
    { id: 'b', helper: 'codex', title: 'Fix it', startedAt, at: 2_000 },
    { id: 'a', helper: 'claude-code', title: 'Make a cart', startedAt, at: 1_000 },
  ])
})

test('who doesn’t wait is told once more is known', async (t) => {
  const { e, here } = await testCode(t)
  const { folder, env, claude } = keptHome(t)
  claude('a', [userLine('Make a cart')])
  const titles = async () =>
    (await here(() => pastOf([folder], env))).get(folder)?.map(({ title }) => title)
  const nextEvent = () => new Promise((resolve) => e.events.subscribe(resolve))
  let next = nextEvent()
  let found = await titles()
  assert.deepEqual(found, [])
  while (!found?.length) {
    await next
    next = nextEvent()
    found = await titles()
  }
  assert.deepEqual(found, ['Make a cart'])
})

test('the helpers’ own homes may be named from the folder', async (t) => {
  const { here } = await testCode(t)
  const { home, claude, codex } = keptHome(t)
  const folder = join(home, 'a'.repeat(120), 'b'.repeat(120))
  mkdirSync(folder, { recursive: true })
  codex('b', [meta('b', folder), prompt('Fix it')], join(folder, 'own', 'sessions'))
  const name = folder.replace(/[^a-z\d]/gi, '-').slice(0, 200)
  claude('a', [userLine('Make a cart')], `${name}-1x2y3z`)

  const env = { HOME: home, CODEX_HOME: 'own' }
  const past = await here(() => pastOf([folder], env, { wait: true }))
  assert.deepEqual(
    past
      .get(folder)
      ?.map(({ id }) => id)
      .sort(),
    ['a', 'b'],
  )
})

test('a file is read on from its last whole line, across restarts', async (t) => {
  const { folder, home, env, claude } = keptHome(t)
  const titles = async ({ here }: Awaited<ReturnType<typeof testCode>>) =>
    (await here(() => pastOf([folder], env, { wait: true }))).get(folder)?.map(({ title }) => title)
  const long = `${JSON.stringify(userLine('Ünïcode '.repeat(20_000)))}\n`
  const file = claude('a', [{ cwd: folder }, long.slice(0, 100_001)])
  const other = claude('b', [userLine('Second')])

  const first = await testCode(t, undefined, { home })
  assert.deepEqual(await titles(first), ['Second'])
  first.e.close()

  // What was read before is known: the second file isn’t opened again.
  writeFileSync(other, 'changed')
  appendFileSync(file, long.slice(100_001))
  const again = await testCode(t, undefined, { home })
  const restored = await titles(again)
  assert.deepEqual(restored?.map((title) => title.slice(0, 7)).sort(), ['Second', 'Ünïcode'])
})
