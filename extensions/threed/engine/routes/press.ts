import { type Card, isRecord } from '#packages/contracts'
import { pressFor } from '#packages/engine'
import { threed } from '../models/threed.ts'
import type { ModelDetail } from '../types/views.ts'
import { detailOf } from '../views/detail-of.ts'
import { modelNow } from './model-now.ts'

/** Calls a function as the person’s own press; gives its card, with the model as it is then. */
export async function press(
  name: string,
  input: { model?: string; [more: string]: unknown },
): Promise<{ card: Card; model: ModelDetail | null }> {
  const card = await pressFor(threed().e, name, input)
  const id = isRecord(card.data) ? card.data.model : undefined
  return { card, model: detailNow(typeof id === 'string' ? id : input.model) }
}

/** Null when there is no such model. */
export function detailNow(id = ''): ModelDetail | null {
  const model = modelNow(id)
  return model ? detailOf(model) : null
}
