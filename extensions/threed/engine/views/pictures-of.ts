import { threed } from '../models/threed.ts'
import type { ThreedModel } from '../types/model.ts'
import { addressIfThere, addressOf, hasFile } from './file-address.ts'

const CARD = 'card.png'

/** What a model is listed by: the first of its pictures that is there. */
export function pictureOf(model: ThreedModel): { picture?: string; rendered?: true } {
  const own = cardOf(model) ?? addressIfThere(model, newestStill(model))
  if (own) return { picture: own, rendered: true }
  const { from } = model
  const origin = from.kind === 'words' ? from.picture : firstPhoto(model)
  const picture = addressIfThere(model, origin)
  return picture ? { picture } : {}
}

/** The version in use as a picture: drawn for it, else its newest render. */
export function stillOf(model: ThreedModel): string | undefined {
  return cardOf(model) ?? addressIfThere(model, newestStill(model, model.current))
}

/** The same as a file within the model’s folder. */
export function stillFile(model: ThreedModel): string | undefined {
  if (hasCard(model)) return CARD
  const still = newestStill(model, model.current)
  return still !== undefined && hasFile(model, still) ? still : undefined
}

/** What a model stands for where there is room: the picture drawn of it, else what it is made from. */
export function coverOf(model: ThreedModel): string | undefined {
  return hasCard(model) ? addressOf(model, CARD) : sourceOf(model)
}

/** What it is made from: a photo, or the picture drawn from its words, once that is there. */
export function sourceOf(model: ThreedModel): string | undefined {
  const { from, making, state } = model
  if (state === 'making' && making?.source) return addressIfThere(model, making.source)
  if (from.kind !== 'words') return addressIfThere(model, firstPhoto(model))
  const drawing = making?.stages.find(({ key }) => key === 'picture')
  return !drawing || drawing.state === 'done' ? addressIfThere(model, from.picture) : undefined
}

function cardOf(model: ThreedModel) {
  return hasCard(model) ? `${addressOf(model, CARD)}?v=${model.card}` : undefined
}

function hasCard(model: ThreedModel) {
  return model.card !== undefined && hasFile(model, CARD)
}

function newestStill({ renders }: ThreedModel, version?: number) {
  return renders.findLast(
    (render) => render.kind === 'still' && (version === undefined || render.version === version),
  )?.file
}

/** The first photo, or frame of a video, within the model’s folder. */
function firstPhoto({ folder, from }: ThreedModel): string | undefined {
  if (from.kind === 'photo') return from.photo
  if (from.kind !== 'mac') return undefined
  if (from.video) return 'made-from/frame.jpg'
  if (!from.dir) return undefined
  const photos = threed().files.list(`${folder}/${from.dir}`)
  const [first] = photos
    .filter(({ dir, name }) => !dir && !name.startsWith('.'))
    .map(({ name }) => name)
    .toSorted()
  return first === undefined ? undefined : `${from.dir}/${first}`
}
