import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { LANDLOCK_ABI } from './src/sandbox-way.ts'

/** The wall’s helper that tests find; the one that plays an older Landlock ends in its version. */
export const TEST_WALL = join(import.meta.dirname, 'dist/tessary-wall')

/**
 * Builds Linux’s wall for a test file, before anything asks what wall there is, since that answer
 * is kept. Gives the `skip` of its tests: false, or why there is no wall here. `played` builds the
 * helper beside it that walls as with this older version of Landlock.
 */
export function testWall(played?: number): string | false {
  if (process.platform !== 'linux') return 'only Linux’s wall can be tried'
  const script = join(import.meta.dirname, '../../scripts/build-wall.ts')
  execFileSync(process.execPath, played ? [script, `${played}`] : [script])
  if (!existsSync(TEST_WALL)) return 'there is no gcc to build the wall with'
  const abi = Number(execFileSync(TEST_WALL, ['--abi'], { encoding: 'utf8' }))
  return abi < LANDLOCK_ABI && `this kernel has Landlock ${abi}, not ${LANDLOCK_ABI}`
}
