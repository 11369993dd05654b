import { mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { exec, type Programs, spawn } from '#packages/engine'

/** Waits for the person in the browser: `NAME.ends` holds how it failed, or nothing. */
const BROWSER = `
  while [ ! -e "$name.ends" ]; do sleep 0.02; done
  said=$(cat "$name.ends"); rm "$name.ends"
  [ -z "$said" ] || { echo "$said" >&2; exit 1; }`

const SCRIPTS = {
  gh: `
case "$1 $2" in
'--version ') echo 'gh version 2.80.0' ;;
'auth status') read -r login < gh.holds && echo "✓ Logged in to github.com account $login (keyring)" ;;
'api user') cat gh.holds ;;
'auth login') echo '! First copy your one-time code: ABCD-1234' >&2; ${BROWSER} ;;
esac`,
  gog: `
case "$1 $2" in
'auth list')
  echo 'EMAIL	CLIENT	SERVICES	AT'
  while read -r email; do echo "$email	default	gmail,drive	2027-01-01"; done < gog.holds ;;
'auth credentials') cat > gog.client ;;
'auth add') echo "Open https://accounts.google.com/auth?for=$3 to allow it"; ${BROWSER} ;;
esac`,
}

/**
 * gh and gog, the programs that hold sign-ins to GitHub and Google, played by small scripts. The
 * connect code takes them as its seams.
 *
 *     const programs = signInPrograms(t)
 *     programs.holds('gog', 'ada@gmail.com')
 *     const { services } = await testServices(t, programs.seams)
 */
export function signInPrograms(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'sign-ins-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  const file = (name: string) => join(folder, name)
  for (const [name, script] of Object.entries(SCRIPTS)) {
    const start = `#!/bin/sh\ncd '${folder}'\nname=${name}`
    writeFileSync(file(name), `${start}${script}\n`, { mode: 0o755 })
    writeFileSync(file(`${name}.holds`), '')
  }
  const played = (command: string) => (command === 'gh' ? file('gh') : command)
  const run: Programs = {
    exec: (command, ...more) => exec(played(command), ...more),
    spawn: (command, ...more) => spawn(played(command), ...more),
  }

  return {
    seams: { gog: file('gog'), ...run },
    /** From now on it is signed in to these accounts alone. */
    holds(program: keyof typeof SCRIPTS, ...accounts: string[]) {
      writeFileSync(file(`${program}.holds`), accounts.map((account) => `${account}\n`).join(''))
    },
    /** The person is done in the browser; with words, the sign-in fails with them. */
    ends(program: keyof typeof SCRIPTS, failure = '') {
      writeFileSync(file('ends'), failure)
      renameSync(file('ends'), file(`${program}.ends`))
    },
    /** The client file that gog was given. */
    client: () => readFileSync(file('gog.client'), 'utf8'),
  }
}
