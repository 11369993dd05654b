import type { RunwareTask } from '#packages/models'
import type { TaskInput, ThreedMaker } from '../types/makers.ts'
import { modelWords } from './sent-of.ts'
import { sentCount } from './words.ts'

/** The request for a model, which Runware works on after its answer. */
export function taskOf(maker: ThreedMaker, input: TaskInput, uuid: string): RunwareTask {
  const { images = [], words } = input
  const inputs = inputsOf(maker, input)
  return {
    taskType: '3dInference',
    taskUUID: uuid,
    model: maker.air,
    ...(images.length > 0 && { inputs }),
    ...(images.length === 0 && words && { positivePrompt: modelWords(maker, words) }),
    ...(maker.settings && { settings: maker.settings }),
    outputFormat: 'GLB',
    deliveryMethod: 'async',
    includeCost: true,
  }
}

function inputsOf(maker: ThreedMaker, { images = [], mask, mesh }: TaskInput) {
  const [image] = images
  if (mesh) return { image, meshFile: mesh }
  if (maker.picture === 'image+mask') return { image, mask }
  if (maker.picture === 'image') return { image }
  return { images: images.slice(0, sentCount(maker, images.length)) }
}
