import type { ThreedModel } from '../types/model.ts'

/*
 * Where a model’s files lie in the 3D folder. The store reads the records as it opens, so nothing here
 * may reach the engine.
 */

export const RECORD = 'model.json'

export function recordFile({ folder }: Pick<ThreedModel, 'folder'>): string {
  return `${folder}/${RECORD}`
}
