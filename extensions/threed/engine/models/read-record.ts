import { isRecord } from '#packages/contracts'
import type { Files } from '#packages/store'
import type { ThreedModel } from '../types/model.ts'
import { recordFile } from './places.ts'

/**
 * The record in a folder within 3D; undefined when it has none. It may be written by hand: what must be
 * a list is one.
 */
export function readRecord(files: Files, folder: unknown): ThreedModel | undefined {
  if (typeof folder !== 'string' || !folder || /[\\/]|^\./.test(folder)) return undefined
  const record = files.readJson(recordFile({ folder }))
  if (!isRecord(record) || typeof record.id !== 'string' || typeof record.name !== 'string') {
    return undefined
  }
  const { versions, renders, exports } = record
  return {
    ...(record as unknown as ThreedModel),
    versions: Array.isArray(versions) ? versions : [],
    renders: Array.isArray(renders) ? renders : [],
    exports: Array.isArray(exports) ? exports : [],
  }
}
