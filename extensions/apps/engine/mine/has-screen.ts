import { existsSync } from 'node:fs'
import { join } from 'node:path'

export function hasScreen(folder: string): boolean {
  return existsSync(join(folder, 'ui', 'index.tsx'))
}
