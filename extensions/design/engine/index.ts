import { defineEngine } from '#packages/engine'
import { drawInFolder } from './draw/draw-in-folder.ts'
import './life/layout.ts'
import { routes } from './routes/routes.ts'
import { reset, signals, start, stop } from './start/start.ts'
import { hooks } from './store/hooks.ts'
import { renameSvg } from './svg/design-file.ts'
import { copySvg, layoutSvg, makeSvgDesign } from './svg/layout.ts'
import { drawSvg } from './svg-draw/draw-svg.ts'
import { endCutAsks } from './svg-draw/end-asks.ts'
import { forgetSessions, threadLine, threadStopped } from './thread/sessions.ts'

Object.assign(hooks, {
  drawInFolder,
  drawSvg,
  makeSvgDesign,
  layoutSvg,
  copySvg,
  renameSvg,
  endCutAsks,
  threadStopped,
  threadLine,
  forgetSessions,
})

export const engine = defineEngine({ start, stop, reset, signals, routes })
