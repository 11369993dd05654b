import { count, present } from '#packages/contracts'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { screenFilesOf, targetsOfScreen } from '../folder/screens-files.ts'
import { targetOr } from '../folder/targets.ts'
import type { DrawCard } from '../life/draw-order.ts'
import { dirOf } from '../store/folders.ts'
import { needReact, targetOf } from '../store/references.ts'
import { screensOf } from '../store/rows.ts'
import { readSvg } from '../svg/design-file.ts'
import { shapeOf, svgPath, variationLine } from '../svg/variations.ts'
import type { DesignProject } from '../types/project.ts'
import type { Theme } from '../types/rendering.ts'

/** Where a design’s screens are played, for a window that isn’t Design’s own. */
export function readPlay(reference: string, on: TargetId | undefined, theme: Theme): DrawCard {
  const { pr } = targetOf(reference)
  if (pr.kind === 'svg') return svgPlay(pr)
  needReact(pr, 'it opens in Design.')
  const { id: project, name } = pr
  const dir = dirOf(pr)
  const design = readDesign(dir)
  const { targets } = design
  const rows = new Map(screensOf(project).map((row) => [row.screen, row]))
  const screens = design.screens.map((screen) => {
    const files = screenFilesOf(dir, screen.id)
    const itsTargets = files ? targetsOfScreen(files, targets) : targets.slice(0, 1)
    const live = itsTargets.map((target) => {
      return [target, `/design/live/${project}/${screen.id}?theme=${theme}&target=${target}`]
    })
    const name = rows.get(screen.id)?.name ?? screen.name
    return { id: screen.id, name, on: itsTargets, live: Object.fromEntries(live) }
  })
  const open = `#/design/${project}/play`
  return {
    summary: `${name}: ${count(screens.length, 'screen')} to play`,
    made: [],
    open,
    data: { project, name, open, targets, on: targetOr(design, on), screens },
  }
}

function svgPlay(pr: DesignProject): DrawCard {
  const { id: project, name } = pr
  const { main, variations } = readSvg(dirOf(pr))
  const open = `#/design/${project}`
  const views = variations.map((variation) => {
    const { file, name } = variation
    const line = variationLine(variation)
    return { file, name, picture: svgPath(pr, file), line, ...shapeOf(pr, file) }
  })
  return {
    summary: `${name}: ${count(views.length, 'variation')} to show`,
    made: [],
    open,
    data: present({
      project,
      name,
      open,
      kind: 'svg',
      targets: [],
      screens: [],
      main,
      variations: views,
    }),
  }
}
