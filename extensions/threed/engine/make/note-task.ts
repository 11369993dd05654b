import { changeModel, getModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { ModelMaking } from '../types/model.ts'

/**
 * Writes down the task that Runware is about to get, so that it is asked about after a restart, and
 * never paid for twice.
 */
export function noteTask(id: string, task: Pick<ModelMaking, 'uuid' | 'stored'>) {
  if (threed().closed.aborted || !getModel(id)?.making) return
  changeModel(id, ({ making }) => ({ making: making && { ...making, ...task } }))
}
