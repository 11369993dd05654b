import { TessaryError } from '#packages/contracts'
import type { DesignHooks } from '../types/store.ts'

/**
 * What stands above the store and is called from below. Each module fills in its own as it loads:
 * `Object.assign(hooks, { drawInFolder })`. Until then nothing can draw, and there is nothing to stop.
 */
export const hooks: DesignHooks = {
  made() {},
  drawInFolder: async () => nothingDraws(),
  endCutAsks() {},
  threadStopped: () => undefined,
  threadLine() {},
  forgetSessions() {},
  drawSvg: async () => nothingDraws(),
  makeSvgDesign: nothingDraws,
  layoutSvg: nothingDraws,
  copySvg: nothingDraws,
  renameSvg() {},
}

function nothingDraws(): never {
  throw new TessaryError('Nothing can draw yet.', { status: 503 })
}
