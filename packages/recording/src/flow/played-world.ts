import { pathToFileURL } from 'node:url'
import type { PlayedWorld } from '../types/index.ts'

/** The hand-written world that a plays module exports; undefined where none is named. */
export async function playedWorld(
  file: string | undefined,
  home: string,
): Promise<PlayedWorld | undefined> {
  if (!file) return undefined
  const { world } = await import(pathToFileURL(file).href)
  return world({ home })
}
