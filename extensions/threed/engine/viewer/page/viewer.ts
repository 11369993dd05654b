/*
 * Runs in the page that draws a model: in a frame of a screen, or where the painter opens it.
 */
import type { ModelViewer, ViewerSettings } from '#packages/parts/src/threed/viewer.ts'
import { liveView } from './live-view.ts'
import { loadModel } from './load-model.ts'
import { paintedViewer } from './painted-viewer.ts'

declare global {
  interface Window {
    __THREED: ViewerSettings
    __threed?: ModelViewer
  }
}

const settings = window.__THREED
const model = loadModel(settings.glb)
window.__threed = paintedViewer(
  model,
  settings,
  settings.paint ? undefined : liveView(model, settings),
)
