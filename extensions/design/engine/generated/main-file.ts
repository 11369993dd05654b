import type { DesignFile } from '../types/folder.ts'

/** Writes `src/target.css` and `src/main.tsx`; answers whether the latter’s text differed. */
export function writeMain(_dir: string, _design?: DesignFile): boolean {
  throw new Error('not here yet')
}
