import { failureSort, runwareRequest } from '#packages/models'
import { Ids } from '#packages/store'
import { threed } from '../models/threed.ts'
import type { MadeModel, TaskInput, ThreedMaker } from '../types/makers.ts'
import { NotServed } from './errors.ts'
import { explained, neverSent, notServed, wordsOf } from './failures.ts'
import { followModel } from './follow-model.ts'
import { markServed } from './memory.ts'
import { isPlayed } from './played/is-played.ts'
import { playedModel } from './played/maker.ts'
import { taskOf } from './task-of.ts'

export interface ModelOptions {
  signal: AbortSignal
  maker: ThreedMaker
  /** Told the task’s UUID before it is sent, and nothing when Runware refuses it. */
  onTask(uuid: string | undefined): void
}

/**
 * Sends a 3D task and waits for its model. Throws `NotServed`, `ModelLost` or Runware’s refusal. When
 * the answer to the task is lost, Runware is asked for that very task: none is paid twice.
 */
export async function makeModel(
  key: string,
  input: TaskInput,
  { signal, maker, onTask }: ModelOptions,
): Promise<MadeModel> {
  signal.throwIfAborted()
  const uuid = Ids.world()
  const task = taskOf(maker, input, uuid)
  onTask(uuid)
  if (isPlayed()) return { ...(await playedModel(uuid, signal)), cost: maker.usd }

  let failure: unknown
  let isTaken = false
  try {
    const [answer] = await runwareRequest(key, [task], { fetch: threed().e.fetch, signal })
    isTaken = answer?.taskUUID === uuid
  } catch (error) {
    signal.throwIfAborted()
    failure = explained(error, 'send')
    if (failureSort(error) === 'refused' || neverSent(error)) {
      onTask(undefined)
      throw notServed(error) ? new NotServed(maker, wordsOf(error)) : failure
    }
  }
  const model = await followModel(key, uuid, {
    signal,
    unsure: !isTaken,
    never() {
      onTask(undefined)
      return failure
    },
  })
  markServed(maker.air)
  return model
}
