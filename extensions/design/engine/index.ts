import { defineEngine } from '#packages/engine'
import { figmaJob } from './figma/figma-job.ts'
import { job } from './life/draws.ts'
import './life/layout.ts'
import { closeRenderer } from './pictures/chrome.ts'
import { design } from './store/design.ts'

export const engine = defineEngine({
  start() {
    const { jobs } = design().e
    // A draw or an import takes minutes, and the other jobs go on meanwhile.
    jobs.handle('design.draw', job, { alongside: true })
    jobs.handle('design.figma', figmaJob, { alongside: true })
  },
  stop: closeRenderer,
})
