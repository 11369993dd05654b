import { present } from '#packages/contracts'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { aboutView } from '../about/about-view.ts'
import { importProgress } from '../figma/progress.ts'
import { screensFiles } from '../folder/screens-files.ts'
import { revOf } from '../folder/sources.ts'
import { undoable } from '../life/go-back.ts'
import { sync } from '../life/sync.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { isReact, screensOf, versionsOf } from '../store/rows.ts'
import type { DesignProject } from '../types/project.ts'
import type { DesignDetail } from '../types/views.ts'
import type { WhoChoices, WhoPick } from '../types/who.ts'
import { choices, defaultWho } from '../who/choices.ts'
import { errorView } from './error-view.ts'
import { oldDetail } from './old-detail.ts'
import { drawingView, folderWords, refsView, versionView } from './rows-view.ts'
import { screenView } from './screen-view.ts'
import { sourceIn } from './source.ts'
import { svgDetail } from './svg-detail.ts'
import { systemOf } from './system/system-of.ts'

/** A design with all that its screens show. `on` is the target asked for. */
export function detail(given: DesignProject, on?: TargetId): DesignDetail {
  if (given.kind === 'svg') return svgDetail(given)
  if (!isReact(given)) return oldDetail(given)
  if (!given.drawing) takeIn(given)

  const project = design().projects.get(given.id) ?? given
  const { id, name, at, from, drawing, madeFor, code, build } = project
  const dir = dirOf(project)
  const source = sourceIn(project)
  const { targets } = source
  const [first = 'desktop'] = targets
  const target = targets.find((each) => each === on) ?? first
  const rows = screensOf(id)
  const files = new Map(screensFiles(dir).map((screen) => [screen.id, screen]))
  const versions = versionsOf(id)
  const rev = revOf(dir)
  const picker = choices()
  return present<DesignDetail>({
    id,
    name,
    at,
    from,
    screens: rows.map((row) =>
      screenView(row, present({ project, dir, source, target, files: files.get(row.screen) })),
    ),
    target: first,
    targets,
    on: target,
    system: systemOf(project, dir, rows, rev),
    versions: versions.toReversed().map(versionView),
    version: versions.at(-1)?.n ?? 0,
    rev,
    drawing: drawingView(project),
    error: errorView(project),
    wider: drawing ? undefined : project.wider,
    options: optionsView(project),
    refs: refsView(project),
    about: aboutView(project),
    figma: project.figma && importProgress(project.figma),
    choices: picker,
    drawnBy: whoDrewScreens(project, picker),
    madeFor,
    folder: folderWords(project),
    code,
    build: build && present({ state: build.state, where: build.where, name: build.name }),
    undo: drawing ? undefined : undoable(project),
  })
}

/** What changed in the folder. On a full disk the design is shown as its rows have it. */
function takeIn(project: DesignProject) {
  try {
    sync(project)
  } catch (error) {
    design().e.log(`design: ${project.name} is shown as it was last read`, error)
  }
}

function optionsView({ options }: DesignProject): DesignDetail['options'] {
  if (!options) return undefined
  const { id, scope, request } = options
  return {
    id,
    scope,
    request,
    options: options.options.map(({ id, k, of, line, changes, screens, error }) =>
      present({ id, k, of, line, changes, screens, error }),
    ),
  }
}

/** The helper that drew last, while it is ready, with a model that it has. */
function whoDrewScreens({ drawnBy, session }: DesignProject, picker: WhoChoices): WhoPick {
  const rows = picker.groups
    .flatMap(({ rows }) => rows)
    .filter(({ by, off }) => by !== 'builtin' && by === drawnBy && !off)
  const row =
    rows.find(({ model }) => model === session?.model) ??
    rows.find((each) => each.default) ??
    rows[0]
  return row ? { drawnBy: row.by, model: row.model } : defaultWho(picker)
}
