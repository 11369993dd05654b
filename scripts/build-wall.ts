import { spawnSync } from 'node:child_process'
import { mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'

/*
 * Builds the program that walls commands in on Linux, into the place where a checkout looks for
 * it. Does nothing when it is newer than its source. Without gcc the engine still runs: it then
 * refuses what may only run behind a wall.
 *
 * With a number it builds another one beside it, for tests: that one answers, and walls, as on a
 * kernel whose Landlock has this version. The real one has no such switch.
 */

const [, , played] = process.argv
const folder = join(import.meta.dirname, '../packages/sandbox')
const source = join(folder, 'wall')
const files = readdirSync(source).map((name) => join(source, name))
const program = join(folder, 'dist', played ? `tessary-wall-${Number(played)}` : 'tessary-wall')

if (process.platform === 'linux' && changed(program) <= Math.max(...files.map(changed))) build()

function build() {
  mkdirSync(dirname(program), { recursive: true })
  // Under another name first: someone may be running the old one, or building beside us.
  const draft = `${program}.${process.pid}.tmp`
  // Static: a library that LD_LIBRARY_PATH finds in the walled folder would run before the wall is up.
  const flags = ['-std=gnu11', '-O2', '-Wall', '-Wextra', '-static']
  if (played) flags.push(`-DPLAYED_ABI=${Number(played)}`)
  const units = files.filter((file) => file.endsWith('.c'))
  const gcc = spawnSync('gcc', [...flags, '-o', draft, ...units], { stdio: 'inherit' })
  if (gcc.status === 0) {
    renameSync(draft, program)
    return
  }
  rmSync(draft, { force: true })
  if (!gcc.error) process.exit(1)
  console.error(`No wall for commands: gcc couldn’t be started (${gcc.error.message}).`)
}

/** 0 for what isn’t there. */
function changed(file: string) {
  return statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
}
