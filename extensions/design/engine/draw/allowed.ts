import { splitFile } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import type { DrawScope } from '../types/drawing.ts'

/** Whether a draw may change a path; `isNew` for one that wasn’t there before it. */
export function allowed(
  path: string,
  { kind, target = '' }: DrawScope,
  dir: string,
  isNew: boolean,
): boolean {
  if (!path.startsWith('src/')) return false
  if (kind === 'project') return true
  if (kind === 'colours') return path === 'src/tokens.css'
  if (kind === 'content') return /^src\/data\/[\w.-]+\.json$/.test(path)
  if (kind === 'component') return baseIn('components', path) === target
  if (kind === 'picture') return isNew || path === 'src/tokens.css'
  if (isNew && /^src\/(?:components|data)\//.test(path)) return true
  const screen = readDesign(dir).screens.find(({ id }) => id === target)
  return screen !== undefined && baseIn('screens', path) === splitFile(screen.file).base
}

/** "Home" of "src/screens/Home.web.css". */
function baseIn(folder: 'screens' | 'components', path: string) {
  const isOne = new RegExp(`^src/${folder}/[^/]+\\.(?:tsx|css)$`).test(path)
  return isOne ? splitFile(path).base : undefined
}
