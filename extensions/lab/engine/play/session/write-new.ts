import { mkdirSync, rmSync } from 'node:fs'
import { basename } from 'node:path'
import { freeName } from '#packages/os'
import { diskFiles } from '#packages/store'

/** Writes a file under a name that the folder doesn’t have yet; gives its path. Nothing stays of one that fails. */
export function writeNew(folder: string, name: string, text: string): string {
  mkdirSync(folder, { recursive: true })
  const path = freeName(folder, name)
  try {
    diskFiles(folder).writeBytes(basename(path), text)
  } catch (error) {
    rmSync(path, { force: true })
    throw error
  }
  return path
}
