import { present } from '#packages/contracts'
import { TARGET } from '#packages/parts/src/design/devices.ts'
import { stillModels, usesModel } from '../assets/model-pages.ts'
import { fileOn, screenFilesOf } from '../folder/screens-files.ts'
import type { RenderedScreen, RenderOptions, ScreenBundle } from '../types/rendering.ts'
import { problemLine } from './build-bundle.ts'
import { bundleFor } from './bundles.ts'
import { type Said, startBundle } from './contexts.ts'
import { documentOf, errorDocument, type Page, pageOf, targetInDesign } from './document.ts'
import { clean, drawCall, explained, RENDER_MS, TOO_MUCH } from './draw.ts'
import { buildSaid, firstLine, plainReact } from './failure-words.ts'

/** Why there is no picture. Words that don’t begin with the screen’s title tell of its family. */
interface Failure {
  reason: string
  /** “<title> didn’t draw: <reason>” when absent. */
  words?: string
  /** What the bundler said of it. */
  detail?: string
}

/**
 * One screen of a design as a whole page without scripts. A screen that doesn’t build, start or
 * draw throws nothing: its page then shows why.
 */
export async function renderScreen(
  dir: string,
  screen: string,
  options: RenderOptions = {},
): Promise<RenderedScreen> {
  const bundle = await bundleFor(dir, targetInDesign(dir, options.target), screen)
  const page = pageOf(dir, screen, options)
  const unready = notReady(dir, screen, page, bundle)
  if (unready) return failedPage(page, unready)

  const call = `__render(${JSON.stringify(screen)}, ${JSON.stringify(options.state ?? '')})`
  const outcome = await drawCall(dir, bundle, call)
  const code = reactError(outcome)
  if (outcome.how === 'said') return drawnPage(dir, page, bundle, outcome.text)
  if (!code) return failedPage(page, whyNot(outcome, bundle))

  const words = await explained(dir, bundle, call)
  if (words !== undefined) return failedPage(page, { reason: plainReact(code, words) })
  // It draws there, so it is its context that broke.
  await startBundle(dir, bundle)
  const again = await drawCall(dir, bundle, call)
  if (again.how === 'said') return drawnPage(dir, page, bundle, again.text)
  return failedPage(
    page,
    reactError(again) ? { reason: plainReact(code, '') } : whyNot(again, bundle),
  )
}

async function drawnPage(
  dir: string,
  page: Page,
  { css }: ScreenBundle,
  markup: string,
): Promise<RenderedScreen> {
  const still = await clean({ markup, dir })
  if (still === '' && markup !== '') return failedPage(page, { reason: TOO_MUCH })
  const content = usesModel(still) ? stillModels(still, dir) : still
  const html = documentOf(page, { css, body: `<div id="root">${content}</div>` })
  return present({ html, empty: markup.trim() === '' || undefined })
}

/** In place of a screen that nobody draws any more, since the others hold all that there is room for. */
export function pageTooFull(page: Pick<Page, 'title' | 'target' | 'theme'>): RenderedScreen {
  return failedPage({ ...page, styles: '' }, { reason: TOO_MUCH })
}

function failedPage(page: Page, { reason, words, detail }: Failure): RenderedScreen {
  const error = words ?? `${page.title} didn’t draw: ${reason}`
  return present({
    html: errorDocument(page, error),
    error,
    reason: firstLine(reason),
    unbuilt: detail === undefined ? undefined : true,
    detail,
  })
}

/** What is known before the screen is drawn. */
function notReady(
  dir: string,
  screen: string,
  { target, title }: Page,
  { screens, only, error, problems, evalError }: ScreenBundle,
): Failure | undefined {
  const files = screenFilesOf(dir, screen)
  if (!screens.includes(screen) && files && !fileOn(files, target)) {
    return { reason: `it isn’t on ${TARGET[target].name}.` }
  }
  if (error !== undefined && only) {
    const lines = buildSaid(problems ?? [{ text: error }], files?.base ?? screen)
    return {
      reason: lines.join(' '),
      words: `${title} didn’t build: ${lines.join('\n')}`,
      detail: problems?.map(problemLine).join('\n') ?? error,
    }
  }
  if (error !== undefined) return { reason: error, words: error, detail: error }
  if (evalError === undefined) return undefined
  return only
    ? { reason: evalError || 'it didn’t start.' }
    : { reason: evalError, words: evalError }
}

function whyNot({ how, text }: Said, { only }: ScreenBundle): Failure {
  if (how === 'late') {
    const secs = RENDER_MS / 1000
    const reason = `it took more than ${secs} seconds to draw. Something on it may loop without end.`
    return { reason }
  }
  if (!how.startsWith('start') || only) return { reason: text }
  const reason = `The design didn’t start: ${text}`
  return { reason, words: reason }
}

/** The number by which React’s small build names what went wrong. */
function reactError({ how, text }: Said): string | undefined {
  return how === 'threw' ? /Minified React error #(\d+)/.exec(text)?.[1] : undefined
}
