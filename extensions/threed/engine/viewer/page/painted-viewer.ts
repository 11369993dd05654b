import { type ModelView, modelView } from '#packages/parts/src/threed/model-view.ts'
import type { ModelViewer, ViewerSettings } from '#packages/parts/src/threed/viewer.ts'
import type { LoadedModel } from './load-model.ts'
import { writeModel } from './write-model.ts'

/** Behind a picture that isn’t clear. */
const PAPER = { light: 0xf4f3f0, dark: 0x1c1b1a }

/**
 * What the painter asks of the page. A page that nobody looks at draws nothing before that: writing
 * a file needs no drawing, and the frames of a clip need another kind than a still.
 */
export function paintedViewer(
  model: Promise<LoadedModel>,
  { lights, dark }: ViewerSettings,
  live?: ModelView,
): ModelViewer {
  const views: { still?: ModelView; turn?: ModelView } = {}

  async function viewFor(kind: keyof typeof views) {
    const { scene } = await model
    const view = live ?? views[kind] ?? hiddenView(kind)
    views[kind] = view
    if (scene.parent !== view.stage) view.show(scene)
    return view
  }

  function hiddenView(kind: keyof typeof views) {
    // Smooth edges take half of a clip’s time where no graphics card helps.
    const antialias = kind === 'still' || !drawnBySoftware()
    return modelView(document.body, lights ?? {}, { live: false, antialias })
  }

  function picture(view: ModelView, clear: boolean, type: string) {
    view.renderer.setClearColor(dark ? PAPER.dark : PAPER.light, clear ? 0 : 1)
    view.draw()
    return view.canvas.toDataURL(type, 0.92)
  }

  return {
    ready: model.then(
      () => undefined,
      (error) => ({ failed: error instanceof Error ? error.message : String(error) }),
    ),
    async still({ view: side, clear }) {
      const view = await viewFor('still')
      view.look(side)
      return picture(view, clear, 'image/png')
    },
    async frame(i, n) {
      const view = await viewFor('turn')
      view.lookTurned(i / n)
      return picture(view, false, 'image/jpeg')
    },
    convert: async (format) => writeModel((await model).scene, format),
  }
}

function drawnBySoftware(): boolean {
  const gl = document.createElement('canvas').getContext('webgl')
  const names = gl?.getExtension('WEBGL_debug_renderer_info')
  const name = names ? gl?.getParameter(names.UNMASKED_RENDERER_WEBGL) : ''
  gl?.getExtension('WEBGL_lose_context')?.loseContext()
  return String(name).includes('SwiftShader')
}
