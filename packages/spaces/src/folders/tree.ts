import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { realInside } from './real-inside.ts'

/** What tools put there by the thousand. */
const SKIP = new Set([
  ...['node_modules', 'bower_components', 'vendor', 'Pods', '__pycache__', 'venv'],
  ...['build', 'dist', 'out', 'target', 'coverage', 'DerivedData'],
])

/** What a folder holds, level by level, as paths from it; those of folders end in "/". */
export async function treeOf(folder: string, most = 400, depth = 4): Promise<string[]> {
  const paths: string[] = []
  const waiting = [{ path: '', level: 0 }]
  for (const { path, level } of waiting) {
    for (const name of await namesIn(join(folder, path))) {
      if (paths.length >= most) return paths
      const kind = await kindOf(await realInside(folder, path + name))
      if (kind === 'file') paths.push(path + name)
      if (kind !== 'folder') continue
      paths.push(`${path}${name}/`)
      if (level + 1 < depth) waiting.push({ path: `${path}${name}/`, level: level + 1 })
    }
  }
  return paths
}

async function namesIn(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => [])
  return names.filter((name) => !name.startsWith('.') && !SKIP.has(name)).sort()
}

async function kindOf(path: string | undefined): Promise<'file' | 'folder' | undefined> {
  const stats = path && (await stat(path).catch(() => undefined))
  if (!stats) return undefined
  if (stats.isDirectory()) return 'folder'
  return stats.isFile() ? 'file' : undefined
}
