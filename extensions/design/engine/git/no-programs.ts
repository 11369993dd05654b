import { existsSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'

/** What names programs in a repository’s settings, or brings settings from elsewhere. */
const MAY_NAME_PROGRAMS = /filter|hook|include|worktreeconfig/i

/**
 * A repository can name programs that files pass through on their way in and out, and one that is
 * asked when it is tidied up. Whoever may write in the folder, from behind a wall too, would have
 * the engine start them. Answers the variables by which git passes them over; `list` runs git, and
 * only where there may be any.
 */
export function noPrograms(dir: string, list: (args: string[]) => string): Record<string, string> {
  if (!mayNamePrograms(dir)) return {}
  const filters = list(['config', '--name-only', '-z', '--get-regexp', '^filter\\.']).split('\0')
  const settings = [['maintenance.auto', 'false']]
  for (const name of filters) if (name) settings.push([name, ''])
  const variables = settings.flatMap(([name, value], n) => [
    [`GIT_CONFIG_KEY_${n}`, name],
    [`GIT_CONFIG_VALUE_${n}`, value],
  ])
  return { GIT_CONFIG_COUNT: String(settings.length), ...Object.fromEntries(variables) }
}

/** Whether the repository says that its settings and branches lie in another folder. */
export function isElsewhere(dir: string): boolean {
  return existsSync(join(dir, '.git', 'commondir'))
}

function mayNamePrograms(dir: string): boolean {
  if (isElsewhere(dir)) return true
  const settings = join(dir, '.git', 'config')
  try {
    if (statSync(settings).isFile()) return MAY_NAME_PROGRAMS.test(readFileSync(settings, 'utf8'))
  } catch (error) {
    // An option’s folder has its settings elsewhere.
    return (error as NodeJS.ErrnoException).code !== 'ENOENT'
  }
  // A device or a pipe: git would hold up the engine, too.
  throw new Error(`${settings} is no plain file`)
}
