import { cpSync, globSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'

const HAS_NAMES = /\.(?:js|css|html)$/
const FILE_NAME = /[\w.-]+\.\w+/g

/**
 * Copies a build: its first file and, from there, each file that another one names. Parts of earlier
 * builds lie in the same folder, for windows that are still open.
 */
export function copyBuild(folder: string, main: string, to: string): void {
  const files = globSync('**/*.*', { cwd: folder }).filter((path) => !path.endsWith('.map'))
  const byName = Map.groupBy(files, (path) => basename(path))
  const copied = new Set<string>()

  const waiting = [main]
  for (let path = waiting.pop(); path; path = waiting.pop()) {
    if (copied.has(path)) continue
    copied.add(path)
    cpSync(join(folder, path), join(to, path))
    if (!HAS_NAMES.test(path)) continue
    const [...names] = new Set(readFileSync(join(folder, path), 'utf8').match(FILE_NAME))
    waiting.push(...names.flatMap((name) => byName.get(name) ?? []))
  }
}
