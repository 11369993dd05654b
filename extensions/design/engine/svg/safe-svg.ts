import { readFileSync, statSync } from 'node:fs'
import { cleanMarkup } from '#packages/markup'
import { LIMIT } from '../assets/asset-files.ts'

/** An attribute may hold a ">". */
const OPENING = /^<svg(?:"[^"]*"|'[^']*'|[^>"'])*/i

/** Pages forgive it, and know more names than the five that a file may use. */
const LONE_AND = /&(?!(?:amp|lt|gt|quot|apos|#\d+|#x[\da-fA-F]+);)/g

/** The drawing in a text, with nothing that runs or loads; undefined when there is none. */
export function safeSvg(text: string): string | undefined {
  const svg = cleanMarkup(text, 'drawing').trim().replace(LONE_AND, '&amp;')
  if (!svg) return undefined
  const [opening = ''] = OPENING.exec(svg) ?? []
  const missing = [
    ...(/\sxmlns\s*=/i.test(opening) ? [] : [' xmlns="http://www.w3.org/2000/svg"']),
    ...(/\sxlink:/.test(svg) && !/\sxmlns:xlink\s*=/.test(svg)
      ? [' xmlns:xlink="http://www.w3.org/1999/xlink"']
      : []),
  ]
  if (missing.length === 0) return `${svg}\n`
  return `${svg.replace(/^<svg/i, `<svg${missing.join('')}`)}\n`
}

/** The same of a file. Reading a huge one would hold everything up, and none is a mark. */
export function safeSvgIn(file: string): string | undefined {
  return statSync(file).size > LIMIT.svg ? undefined : safeSvg(readFileSync(file, 'utf8'))
}

const VIEW_BOX = /\bviewBox\s*=\s*["']\s*[-+\d.]+[\s,]+[-+\d.]+[\s,]+([\d.]+)[\s,]+([\d.]+)/i

/** A drawing’s width and height in its own units; 1 by 1 when it doesn’t say. */
export function svgShape(text: string): { w: number; h: number } {
  const [, boxW, boxH] = VIEW_BOX.exec(text) ?? []
  const w = Number(boxW ?? sideOf(text, 'width'))
  const h = Number(boxH ?? sideOf(text, 'height'))
  return w > 0 && h > 0 ? { w, h } : { w: 1, h: 1 }
}

function sideOf(text: string, side: string) {
  const [opening = ''] = /<svg\b[^>]*/i.exec(text) ?? []
  return new RegExp(`\\s${side}\\s*=\\s*["']?([\\d.]+)`, 'i').exec(opening)?.[1]
}
