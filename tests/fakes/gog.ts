import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'

/** Notes each start and what it was told, then says what the longest known beginning answers. */
const SCRIPT = `
case "$1 $2" in
'auth list') printf 'EMAIL\\tCLIENT\\tSERVICES\\tAT\\n%s\\tdefault\\tgmail,calendar\\t2027-01-01\\n' "$account"; exit ;;
esac
said=
case " $* " in *' --body-file - '*) said=$(cat) ;; esac
printf '%s\\0' "$@" "$said" '
' >> starts
while [ $# -gt 0 ]; do case "$1" in gmail|calendar|sheets) break ;; esac; shift; done
words=; answer=none
for word; do
  words="$words$word "
  [ -d "answers/$words" ] && answer="answers/$words"
done
[ "$answer" = none ] && { echo "gog: nothing is played for $words" >&2; exit 1; }
cat "$answer/out"; cat "$answer/err" >&2; exit "$(cat "$answer/code")"`

/**
 * gog, the program that holds a sign-in to Google, played by a small script. What it answers goes by
 * how its command begins: \`gmail search\`, or \`gmail thread get t1\` for one thread alone.
 *
 *     const gog = playedGog(t)
 *     gog.says('gmail search', { threads: [] })
 *     const { call } = await testConnector(t, FOLDER, { gog: gog.path, accounts: [] })
 *     gog.starts() // [{ args: ['-a', 'ada@example.com', …, 'gmail', 'search', …], input: '' }]
 */
export function playedGog(t: TestContext, account = 'ada@example.com') {
  const folder = mkdtempSync(join(tmpdir(), 'gog-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  const path = join(folder, 'gog')
  const log = join(folder, 'starts')
  writeFileSync(path, `#!/bin/sh\ncd '${folder}'\naccount='${account}'${SCRIPT}\n`, { mode: 0o755 })
  writeFileSync(log, '')

  return {
    path,
    /** An answer that isn’t text is written as JSON. */
    says(command: string, answer: unknown, { code = 0, err = '' } = {}) {
      const files = join(folder, 'answers', `${command} `)
      mkdirSync(files, { recursive: true })
      writeFileSync(
        join(files, 'out'),
        typeof answer === 'string' ? answer : JSON.stringify(answer),
      )
      writeFileSync(join(files, 'err'), err)
      writeFileSync(join(files, 'code'), String(code))
    },
    /** Every start since the last question: its arguments, and what was written to it. */
    starts() {
      const starts = readFileSync(log, 'utf8').split('\0\n\0').slice(0, -1)
      writeFileSync(log, '')
      return starts.map((start) => {
        const args = start.split('\0')
        return { input: args.pop(), args }
      })
    },
  }
}
