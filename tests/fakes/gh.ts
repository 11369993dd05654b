import { appendFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { playedGitHub } from './github.ts'

/**
 * gh, the program that holds a sign-in to GitHub, in a folder for the PATH. It is signed in as ada,
 * and GitHub says through it what `playedGitHub` would.
 *
 *     const gh = playedGh(t, { notifications: [] })
 *     const { ask } = await startEngine(t, home, { PATH: `${gh.folder}:${process.env.PATH}` })
 */
export function playedGh(t: TestContext, says: Parameters<typeof playedGitHub>[0]) {
  const folder = mkdtempSync(join(tmpdir(), 'gh-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  const sent = join(folder, 'sent')
  writeFileSync(sent, '')
  const script = `#!${process.execPath}
import('${import.meta.filename}').then(({ answer }) => answer(${JSON.stringify({ says, sent })}))
`
  writeFileSync(join(folder, 'gh'), script, { mode: 0o755 })
  return {
    folder,
    /** All that was to be changed, the oldest first. */
    sent: () =>
      readFileSync(sent, 'utf8')
        .split('\n')
        .filter(Boolean)
        .map((line): unknown => JSON.parse(line)),
  }
}

/** What the program does when it is started. */
export async function answer({ says, sent }: { says: Record<string, object>; sent: string }) {
  const [command, path = '', , method = 'GET', ...more] = process.argv.slice(2)
  if (command === 'auth') return console.log('✓ Logged in to github.com account ada (keyring)')
  if (method === '.login') return console.log('ada')

  const body = more.includes('--input') ? readFileSync(0, 'utf8') : null
  const github = playedGitHub(says)
  const response = await github.fetch(
    new Request(`https://api.github.com/${path}`, { method, body }),
  )
  for (const each of github.sent) appendFileSync(sent, `${JSON.stringify(each)}\n`)
  console.log(await response.text())
  if (response.ok) return
  console.error(`gh: No. (HTTP ${response.status})`)
  process.exitCode = 1
}
