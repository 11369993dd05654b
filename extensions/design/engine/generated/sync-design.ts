import type { DesignFile } from '../types/folder.ts'

/** Brings the screens of `design.json` in line with their files, and writes `src/main.tsx`. */
export function syncDesign(_dir: string): DesignFile {
  throw new Error('not here yet')
}
