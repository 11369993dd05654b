import { notBuilt } from '../state/not-built.ts'

/** A file with more bytes stays out of the snapshots. */
export const BIG = 50 * 1024 * 1024

/** An entry of `big.json`, which has one for each big file of the place. */
export interface BigFile {
  bytes: number
  /** Whole milliseconds. */
  mtime: number
  sha256: string
}

/** The files of a place by their paths from it: no links, nothing of the engine’s own. */
export async function filesOf(pile: string): Promise<Map<string, Omit<BigFile, 'sha256'>>> {
  return notBuilt('filesOf', pile)
}

export async function bigOf(pile: string): Promise<Record<string, BigFile>> {
  return notBuilt('bigOf', pile)
}

/**
 * Brings `big.json` and what the snapshots leave out up to date; gives each big file’s SHA-256. Only
 * what changed is read.
 */
export async function refreshBig(
  pile: string,
  files?: Map<string, Omit<BigFile, 'sha256'>>,
): Promise<Record<string, string>> {
  return notBuilt('refreshBig', pile, files)
}
