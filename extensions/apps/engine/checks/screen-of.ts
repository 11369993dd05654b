import { notBuilt } from '../not-built.ts'
import type { ScreenResult } from '../types/check.ts'

/** Bundles an extension’s screen as the window does; undefined when it has none. */
export async function screenOf(folder: string, id: string): Promise<ScreenResult | undefined> {
  return notBuilt('screenOf', folder, id)
}

/** The pieces of a window that a screen exports, in words. */
export function piecesLine(exports: string[]): string {
  return notBuilt('piecesLine', exports)
}
