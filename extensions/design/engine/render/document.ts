import { readFileSync } from 'node:fs'
import { present } from '#packages/contracts'
import { styleText } from '#packages/markup'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { MODEL_CSS, usesModel } from '../assets/model-pages.ts'
import { readDesign } from '../folder/design-file.ts'
import { ownFile } from '../folder/own-file.ts'
import { targetOr } from '../folder/targets.ts'
import { deviceHead, screenSize } from '../sizes.ts'
import type { RenderOptions, Theme } from '../types/rendering.ts'
import { STYLES } from './bundle-key.ts'
import { directionOf } from './direction.ts'

/** All of a page but its content. */
export interface Page {
  title: string
  theme: Theme
  target: TargetId
  dir?: 'ltr' | 'rtl'
  lang?: string
  /** The design’s own styles. */
  styles: string
  /** More for the head, after all styles. */
  head?: string
}

/** The target that a page is for; one that the design doesn’t have means its first. */
export function targetInDesign(dir: string, asked?: TargetId): TargetId {
  return targetOr(readDesign(dir), asked)
}

/** The page of one screen, as the options ask for it. */
export function pageOf(
  dir: string,
  screen: string,
  { target: asked, theme = 'light', title = screen }: RenderOptions,
): Page {
  const design = readDesign(dir)
  const target = targetOr(design, asked)
  return present({
    title,
    theme,
    target,
    ...directionOf(dir, screen),
    styles: styleOf(dir),
    head: deviceHead(screenSize(design, screen, target), target),
  })
}

/** A whole page; `css` is what its content needs besides the design’s own styles. */
export function documentOf(page: Page, { css = '', body }: { css?: string; body: string }) {
  const { title, theme, target, dir = 'ltr', lang = 'en', styles, head = '' } = page
  const content = usesModel(body) ? `${css}\n${MODEL_CSS}` : css
  return `<!doctype html>
<html lang="${escaped(lang)}" dir="${escaped(dir)}" data-theme="${escaped(theme)}" data-target="${target}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escaped(title)}</title>
<style>${styleText(styles)}</style>
<style>${styleText(content)}</style>
${head}
</head>
<body>
${body}
</body>
</html>
`
}

/** A page that shows why there is nothing else to show. */
export function errorDocument(page: Page, words: string): string {
  const style =
    'margin:24px;color:#c62828;font:14px/1.5 ui-monospace,monospace;white-space:pre-wrap'
  return documentOf(
    { ...page, head: '' },
    { body: `<pre style="${style}">${escaped(words)}</pre>` },
  )
}

/** The design’s own styles, whose fonts a page at the top of its folder looks for there. */
export function styleOf(dir: string): string {
  const texts = STYLES.map((file) => ownText(dir, file))
  return texts.join('\n').replace(/(url\(\s*["']?)\.\.\/fonts\//g, '$1./fonts/')
}

function ownText(dir: string, path: string): string {
  const file = ownFile(dir, path)
  return file === undefined ? '' : readFileSync(file, 'utf8')
}

/** Also of what `design.json` says, in which anything may stand. */
export function escaped(text: string): string {
  const names: Record<string, string> = { '<': 'lt', '>': 'gt', '&': 'amp', '"': 'quot' }
  return String(text).replace(/[<>&"]/g, (letter) => `&${names[letter]};`)
}
