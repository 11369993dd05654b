import { mkdirSync, rmSync } from 'node:fs'
import { basename } from 'node:path'
import { freeName, safeName } from '#packages/os'
import type { Files } from '#packages/store'
import type { RenderRecord } from '../types/model.ts'

const FOLDER = 'renders'

/** Writes a picture or clip into the folder of its model, under a free name; gives its path there. */
export function writeRender(
  folder: Files,
  bytes: Uint8Array,
  { name, at, kind, view }: Pick<RenderRecord, 'at' | 'kind' | 'view'> & { name: string },
): string {
  const ending = kind === 'still' ? 'png' : 'mp4'
  const full = `${safeName(name, 60)} ${view ?? 'turn'} ${stampOf(at)}.${ending}`
  mkdirSync(folder.path(FOLDER), { recursive: true })
  const path = freeName(folder.path(FOLDER), full)
  const file = `${FOLDER}/${basename(path)}`
  try {
    folder.writeBytes(file, bytes)
    return file
  } catch (error) {
    rmSync(path, { force: true })
    throw error
  }
}

/** In UTC: "20250131-235959". */
function stampOf(at: number) {
  const [day = '', time = ''] = new Date(at)
    .toISOString()
    .replace(/\.\d+Z|[-:]/g, '')
    .split('T')
  return `${day}-${time}`
}
