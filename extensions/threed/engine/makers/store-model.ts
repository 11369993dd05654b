import { mockMode, runwareRequest } from '#packages/models'
import { threed } from '../models/threed.ts'
import { explained } from './failures.ts'
import { playedShape } from './played/maker.ts'

const STORAGE = 'mediaStorage'

/** Lends Runware a model’s shape, as a PLY; gives Runware’s id of it. */
export async function storeModel(
  key: string,
  ply: Uint8Array,
  signal: AbortSignal,
): Promise<string> {
  if (mockMode()) return playedShape(signal)
  const bytes = Buffer.from(ply.buffer, ply.byteOffset, ply.byteLength)
  const media = `data:model/ply;base64,${bytes.toString('base64')}`
  const task = { taskType: STORAGE, operation: 'upload', media }
  const { fetch } = threed().e
  const [answer] = await runwareRequest(key, [task], { fetch, signal }).catch((error) => {
    signal.throwIfAborted()
    throw explained(error, 'send')
  })
  if (typeof answer?.mediaUUID === 'string') return answer.mediaUUID
  throw new Error('Runware didn’t take the model')
}

/** Takes the shape back, also after a stop. Never fails. */
export async function unstoreModel(key: string, stored: string): Promise<void> {
  if (mockMode()) return
  const task = { taskType: STORAGE, operation: 'delete', media: stored }
  const { fetch } = threed().e
  await runwareRequest(key, [task], { fetch }).catch(() => {})
}
