import { join } from 'node:path'
import { splitFile } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { screenId } from '../folder/screen-names.ts'
import { screensFiles } from '../folder/screens-files.ts'
import { componentFiles } from '../folder/sources.ts'
import { textIn } from '../folder/write-changed.ts'

/** Every screen is drawn with these. */
const SHARED_STYLES = new Set(['src/tokens.css', 'src/base.css', 'src/fonts.css', 'src/target.css'])

/**
 * The ids of the screens that a change of these paths reaches, in the design’s order. A screen is
 * also reached through a component of a component, but no deeper.
 */
export function reached(dir: string, changed: string[]): string[] {
  const { screens } = readDesign(dir)
  if (changed.some((path) => SHARED_STYLES.has(path))) return screens.map(({ id }) => id)

  const own = changedScreens(changed)
  const content = changed.filter((path) => /^src\/data\/[^/]+$/.test(path))
  const parts = changed
    .filter((path) => isSourceIn('components', path))
    .map((path) => splitFile(path).base)
  if (content.length === 0 && parts.length === 0) return idsAmong(screens, own)

  const components = componentTexts(dir)
  const holdsContent = (text: string) =>
    content.some((path) => text.includes(path.replace('src/', '../')))
  const changedParts = new Set(parts)
  for (const [name, text] of components) if (holdsContent(text)) changedParts.add(name)
  const drawnWith = new Set(changedParts)
  for (const [name, text] of components) {
    if (importsOne(text, './', changedParts)) drawnWith.add(name)
  }

  const files = new Map(screensFiles(dir).map((screen) => [screen.id, screen]))
  for (const { id, file } of screens) {
    const { shared, own: families = {} } = files.get(id) ?? { shared: file }
    const text = textsIn(dir, [shared, ...Object.values(families)])
    if (holdsContent(text) || importsOne(text, 'components/', drawnWith)) own.add(id)
  }
  return idsAmong(screens, own)
}

/** The ids of the screens whose own files are among the paths. */
export function changedScreens(paths: string[]): Set<string> {
  return new Set(paths.filter((path) => isSourceIn('screens', path)).map(screenId))
}

function isSourceIn(folder: 'screens' | 'components', path: string) {
  return new RegExp(`^src/${folder}/[^/]+\\.(?:tsx|css)$`).test(path)
}

function idsAmong(screens: { id: string }[], ids: ReadonlySet<string>) {
  return screens.map(({ id }) => id).filter((id) => ids.has(id))
}

/** Each component’s files, for all devices, by its name. */
function componentTexts(dir: string): Map<string, string> {
  const texts = new Map<string, string>()
  for (const path of componentFiles(dir)) {
    const { base } = splitFile(path)
    texts.set(base, (texts.get(base) ?? '') + textsIn(dir, [path]))
  }
  return texts
}

function textsIn(dir: string, paths: (string | undefined)[]) {
  return paths.map((path) => (path && textIn(join(dir, path))) ?? '').join('\n')
}

/** Whether a text imports one of the components from there: `'../components/Card'`. */
function importsOne(text: string, from: './' | 'components/', names: ReadonlySet<string>) {
  const imports = from === './' ? /\.\/([^'"`/\n]+)['"`]/g : /components\/([^'"`/\n]+)['"`]/g
  return [...text.matchAll(imports)].some(([, name = '']) => names.has(name.replace(/\.tsx$/, '')))
}
