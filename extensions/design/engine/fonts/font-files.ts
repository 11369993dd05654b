import { readdirSync } from 'node:fs'
import { join } from 'node:path'

export const FONT_FILE = /\.(?:woff2|woff|ttf|otf)$/i

/** The names of the font files in a design’s `fonts/`, sorted. */
export function fontFiles(folder: string): string[] {
  try {
    const names = readdirSync(join(folder, 'fonts'))
    return names.filter((name) => FONT_FILE.test(name) && !name.startsWith('.')).sort()
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return []
    throw error
  }
}
