import { readFile } from 'node:fs/promises'
import { ownFile } from '../folder/own-file.ts'
import { dirOf } from '../store/folders.ts'
import { pageHtml } from '../store/old-pages.ts'
import type { DesignProject } from '../types/project.ts'
import type { Shot, Theme } from '../types/rendering.ts'
import type { OldPage } from '../types/rows.ts'
import type { FrameName } from './frames.ts'
import { shoot } from './shoot.ts'
import { NoPage } from './take-page.ts'
import { withFallbacks } from './with-fallbacks.ts'

/** A picture of an SVG file of the design; undefined when there is no such file. */
export async function svgShot(
  project: DesignProject,
  file: string,
  { theme = 'light' }: { theme?: Theme } = {},
): Promise<Shot | undefined> {
  const dir = dirOf(project)
  const path = ownFile(dir, file)
  if (!path) return undefined
  try {
    const svg = await readFile(path)
    return await shoot({ dir, html: svgPage(svg, theme), size: { w: 800, h: 800, exact: true } })
  } catch (error) {
    if (error instanceof NoPage) return undefined
    throw error
  }
}

/** A picture of a page of a design from before; undefined when its HTML is gone. */
export async function pageShot(
  project: DesignProject,
  page: OldPage,
  size: FrameName = 'desktop',
): Promise<Shot | undefined> {
  const html = pageHtml(project, page)
  if (html === undefined) return undefined
  return withFallbacks({}, () => shoot({ dir: dirOf(project), html, size, old: true }))
}

function svgPage(svg: Buffer, theme: Theme) {
  const ground = theme === 'dark' ? '#151619' : '#ffffff'
  return `<!doctype html>
<meta charset="utf-8">
<style>
html, body { margin: 0; height: 100%; background: ${ground} }
body { display: grid; place-items: center }
img { width: 84vmin; height: 84vmin; object-fit: contain }
</style>
<img src="data:image/svg+xml;base64,${svg.toString('base64')}">
`
}
