import { isRecord } from '#packages/contracts'
import { type Files, makeId, type Table } from '#packages/store'
import type { ThreedModel } from '../types/model.ts'
import { RECORD, recordFile } from './places.ts'

interface Handle {
  files: { work(name: string): Files }
  index: { threed_models: Table<ThreedModel> }
}

/**
 * Fills the index from the records’ files. It writes into the bare index: through the filed one, a
 * folder that moved would take its old record with it.
 */
export function rebuild({ files, index }: Handle) {
  const folder = files.work('3D')
  for (const { name, dir } of folder.list()) {
    const record = dir ? readRecord(folder, name) : undefined
    if (!record) continue
    const isOfAnother =
      record.folder !== name && readRecord(folder, record.folder)?.id === record.id
    const isCopy = isOfAnother || !!index.threed_models.get(record.id)
    const model = { ...(isCopy ? ownModel(record) : record), folder: name }
    // Written, so that it has the same id next time.
    if (isCopy) folder.writeJson(recordFile(model), model)
    index.threed_models.put(model)
  }
}

/** A folder that the person duplicated: a model of its own. The make under way stays the original’s. */
function ownModel(record: ThreedModel): ThreedModel {
  const id = makeId('m')
  if (record.state !== 'making') return { ...record, id }
  const { making: _, ...rest } = record
  return { ...rest, id, state: record.versions.length > 0 ? 'ready' : 'stopped' }
}

/** A record may be written by hand: what must be a list is one. */
function readRecord(folder: Files, name: unknown): ThreedModel | undefined {
  if (typeof name !== 'string' || !name || /[\\/]|^\./.test(name)) return undefined
  const record = folder.readJson(`${name}/${RECORD}`)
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
