import { createHash } from 'node:crypto'
import type { Family } from '#packages/parts/src/design/devices.ts'
import { snapshot } from '../folder/sources.ts'

/** Read anew for every page, so no bundle holds them. */
export const STYLES = ['src/fonts.css', 'src/tokens.css', 'src/base.css', 'src/target.css']

/** Changes with all that a family’s screens are built from: 40 letters and digits. */
export function bundleKey(dir: string, family: Family): string {
  const hash = createHash('sha1').update(`${dir}\0${family}`)
  // Code may import from any folder. What lies at the top only tells about the design.
  const files = [...snapshot(dir)].filter(([path]) => path.includes('/') && !STYLES.includes(path))
  for (const file of files.sort()) hash.update(`\0${file.join('\0')}`)
  return hash.digest('hex')
}
