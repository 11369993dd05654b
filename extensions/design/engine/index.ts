import { defineEngine } from '#packages/engine'
import { drawIn } from './draw/draw-in.ts'
import { figmaJob } from './figma/figma-job.ts'
import { job } from './life/draws.ts'
import './life/layout.ts'
import { closeRenderer } from './pictures/chrome.ts'
import { design } from './store/design.ts'
import { hooks } from './store/hooks.ts'
import { renameSvg } from './svg/design-file.ts'
import { copySvg, layoutSvg, makeSvgDesign } from './svg/layout.ts'
import { endCutAsks } from './svg-draw/draw-ask.ts'
import { drawSvg } from './svg-draw/draw-svg.ts'
import { forgetSessions, threadLine, threadStopped } from './thread/sessions.ts'

Object.assign(hooks, {
  ...{ drawIn, drawSvg, makeSvgDesign, layoutSvg, copySvg, renameSvg },
  ...{ endCutAsks, threadStopped, threadLine, forgetSessions },
})

export const engine = defineEngine({
  start() {
    const { jobs } = design().e
    // A draw or an import takes minutes, and the other jobs go on meanwhile.
    jobs.handle('design.draw', job, { alongside: true })
    jobs.handle('design.figma', figmaJob, { alongside: true })
  },
  stop: closeRenderer,
})
