import { present } from '#packages/contracts'
import { aboutView } from '../about/about-view.ts'
import { pageHtml } from '../store/old-pages.ts'
import { commentsOf, pagesOf } from '../store/rows.ts'
import { hexOf, rampOf } from '../system/colours.ts'
import { varsOf } from '../system/old-page.ts'
import { labelOf } from '../system/token-kinds.ts'
import type { DesignProject } from '../types/project.ts'
import type { OldPage } from '../types/rows.ts'
import type { ColourEntry } from '../types/system-view.ts'
import type { DesignDetail, ScreenView } from '../types/views.ts'
import { choices, defaultWho } from '../who/choices.ts'
import { oldShot } from './addresses.ts'
import { commentView, folderWords, refsView } from './rows-view.ts'
import { EMPTY_SYSTEM } from './system/system-of.ts'

/** A design whose pages are HTML files from before: shown, never drawn. */
export function oldDetail(project: DesignProject): DesignDetail {
  const { id, name, at, from, madeFor } = project
  const pages = pagesOf(id)
  const picker = choices()
  return present<DesignDetail>({
    id,
    name,
    at,
    from,
    old: { pages: pages.length },
    screens: pages.map(pageView),
    target: 'desktop',
    targets: ['desktop'],
    on: 'desktop',
    system: {
      ...EMPTY_SYSTEM,
      colours: coloursOf(project, pages),
      typeLine: 'Read from the pages',
    },
    versions: [],
    version: 0,
    rev: `old-${pages.map((page) => page.version).join('.')}`,
    refs: refsView(project),
    about: aboutView(project),
    choices: picker,
    drawnBy: defaultWho(picker),
    madeFor,
    folder: folderWords(project),
  })
}

function pageView(row: OldPage): ScreenView {
  const { page: id, name, about, state, order, sizes, pos, version, file } = row
  return present<ScreenView>({
    id,
    name,
    about,
    state,
    order,
    states: [],
    sizes,
    pos,
    version,
    uses: [],
    links: [],
    comments: commentsOf(row.id).map((comment) => commentView(comment, 'desktop')),
    picture: oldShot(row.project, id, version),
    file: `${file}.html`,
    direction: { reads: 'ltr', own: false },
    size: { w: 1440, h: 900 },
    device: 'desktop',
    on: ['desktop'],
    layouts: [],
  })
}

/** Of several pages that declare a colour, the first counts. */
function coloursOf(project: DesignProject, pages: OldPage[]): ColourEntry[] {
  const colours = new Map<string, ColourEntry>()
  for (const { name, value } of pages.flatMap((page) => varsOf(pageHtml(project, page) ?? ''))) {
    const light = hexOf(value)
    if (!light || colours.has(name)) continue
    const label = labelOf(name)
    colours.set(name, { name, label, light, uses: 0, screens: 0, ramp: rampOf(light) })
  }
  return [...colours.values()]
}
