import { present } from '#packages/contracts'
import { failureSort, mockMode, neverLeft, runwareRequest } from '#packages/models'
import { threed } from '../models/threed.ts'
import type { DrawnPicture, PictureMaker } from '../types/makers.ts'
import { ModelLost } from './errors.ts'
import { explained } from './failures.ts'
import { costIn } from './follow-model.ts'
import { playedPicture } from './played/maker.ts'

const SIDE = 1024

/**
 * Draws the picture that a model is made from. Throws `ModelLost` when Runware may have drawn one that
 * can’t be had.
 */
export async function drawPicture(
  key: string,
  prompt: string,
  { signal, by }: { signal: AbortSignal; by: PictureMaker },
): Promise<DrawnPicture> {
  if (mockMode()) return playedPicture(signal, by)
  signal.throwIfAborted()
  const task = {
    taskType: 'imageInference',
    model: by.air,
    positivePrompt: prompt,
    width: SIDE,
    height: SIDE,
    outputType: 'base64Data',
    outputFormat: 'PNG',
    numberResults: 1,
    includeCost: true,
  }
  const { fetch } = threed().e
  const [answer = {}] = await runwareRequest(key, [task], { fetch, signal }).catch((error) => {
    signal.throwIfAborted()
    const cause = explained(error, 'send')
    if (failureSort(error) !== 'offline' || neverLeft(error)) throw cause
    throw new ModelLost(error.message, { cause })
  })
  const { imageBase64Data: data } = answer
  if (typeof data !== 'string') {
    throw new ModelLost('Runware drew no picture', { cost: costIn(answer) })
  }
  return present({ png: Buffer.from(data, 'base64'), cost: costIn(answer) })
}
