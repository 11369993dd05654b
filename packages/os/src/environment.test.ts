import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { cleanEnv, loginShellPath, systemDark } from '#packages/os'

const scratch = mkdtempSync(join(tmpdir(), 'shell-'))
after(() => rmSync(scratch, { recursive: true }))

/** A login shell whose start file holds `start`; each start leaves a line in "asked". */
function shell(name: string, start: string) {
  const path = join(scratch, name)
  const script = `#!/bin/sh\necho x >> ${path}.asked\n${start}\nPATH=/own/bin:$PATH\nsh -c "$4"\n`
  writeFileSync(path, script, { mode: 0o755 })
  return { shell: path, home: scratch, asked: () => readFileSync(`${path}.asked`, 'utf8') }
}

test('no key and nothing of ours is handed on', () => {
  const env = {
    TESSARY_TOKEN: '1',
    OPENAI_API_KEY: '1',
    aws_region: '1',
    MY_TOKEN: '1',
    HOME: '/h',
    PATH: '/bin',
    MONKEY: 'yes',
  }
  assert.deepEqual(cleanEnv(env), { HOME: '/h', PATH: '/bin', MONKEY: 'yes' })
  assert.equal(env.MY_TOKEN, '1')
})

test('the login shell’s PATH, whatever its start files print; asked once', async () => {
  const chatty = shell('chatty', 'echo hello; trap "echo bye" EXIT')
  const paths = await Promise.all([loginShellPath(chatty), loginShellPath(chatty)])
  const path = '/own/bin:/usr/bin:/bin:/usr/sbin:/sbin'
  assert.deepEqual(paths, [path, path])
  assert.equal(chatty.asked(), 'x\n')
})

test('a start file that leaves a program running doesn’t hold the answer up', async () => {
  const leaving = shell('leaving', 'sleep 3 &')
  assert.match((await loginShellPath({ ...leaving, wait: 2_000 })) ?? '', /^\/own\/bin:/)
})

test('a stuck shell is given up, and never asked again', async () => {
  const stuck = shell('stuck', 'sleep 60')
  assert.equal(await loginShellPath({ ...stuck, wait: 300 }), null)
  assert.equal(await loginShellPath(stuck), null)
  assert.equal(stuck.asked(), 'x\n')
  assert.equal(await loginShellPath({ shell: join(scratch, 'none'), home: scratch }), null)
})

for (const [dark, platform, answers] of [
  [true, 'darwin', ['Dark\n']],
  [false, 'darwin', []],
  [true, 'win32', ['    AppsUseLightTheme    REG_DWORD    0x00000000\r\n']],
  [false, 'win32', ['    AppsUseLightTheme    REG_DWORD    0x1\r\n']],
  [true, 'linux', ["'default'", "'Adwaita-dark'"]],
  [false, 'linux', ["'default'", "'Solar-darkish'"]],
  [false, 'linux', ["'prefer-light'", "'Adwaita-dark'"]],
] as const) {
  test(`${platform} is ${dark ? 'dark' : 'light'} with ${answers.join(' ').trim()}`, () => {
    const queue = [...answers]
    assert.equal(systemDark({ platform, run: () => queue.shift() ?? null }), dark)
  })
}
