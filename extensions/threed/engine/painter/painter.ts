import { TessaryError } from '#packages/contracts'
import { hasChrome, perEngine } from '#packages/engine'
import { platformWords } from '#packages/os'
import { threed } from '../models/threed.ts'
import type { Painter } from '../types/painter.ts'
import { chromePainter } from './chrome-painter.ts'

/** The engine’s painter; undefined where there is no Chrome. One installed later is used from the next start. */
export const painter = perEngine((e): Painter | undefined => {
  if (!hasChrome()) return undefined
  const one = chromePainter(threed().closed)
  e.onClose(one.close)
  return one
})

/** Throws 409 where there is no Chrome. */
export function mustPainter(): Painter {
  const one = painter()
  if (!one) {
    throw new TessaryError(
      `Renders and exports need Google Chrome on this ${platformWords().computer}.`,
      { fix: 'Install Google Chrome, then render again.', status: 409 },
    )
  }
  return one
}
