import { threed } from '../models/threed.ts'
import type { ThreedModel } from '../types/model.ts'

/** The door’s address of a file in a model’s folder. */
export function addressOf({ id }: Pick<ThreedModel, 'id'>, file: string): string {
  return `/threed/models/${id}/files/${encodeURIComponent(file)}`
}

export function hasFile({ folder }: Pick<ThreedModel, 'folder'>, file: string): boolean {
  return threed().files.exists(`${folder}/${file}`)
}

/** Undefined when the model’s folder has no such file. */
export function addressIfThere(model: ThreedModel, file: string | undefined): string | undefined {
  return file !== undefined && hasFile(model, file) ? addressOf(model, file) : undefined
}
