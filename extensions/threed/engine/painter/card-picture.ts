import { changeModel, mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import { modelInUse } from './model-in-use.ts'
import { painter } from './painter.ts'
import { withPage } from './with-page.ts'

/** Pixels, both ways. */
const SIDE = 640

/**
 * Draws the picture that a model is listed by. False where there is no painter, and when another
 * version was put in use meanwhile.
 */
export async function cardPicture(id: string): Promise<boolean> {
  const one = painter()
  if (!one) return false
  const model = modelInUse(id)
  const look = { w: SIDE, h: SIDE, view: 'three-quarter', clear: true } as const
  const png = await withPage(model, (page) => one.still(page, look))

  const { e, files, closed } = threed()
  closed.throwIfAborted()
  const { current, folder } = mustModel(id)
  if (current !== model.current) return false
  files.writeBytes(`${folder}/card.png`, png)
  changeModel(id, () => ({ card: e.store.now() }))
  return true
}
