import { cleanMarkup } from '#packages/markup'

/** The drawing in a text, with nothing that runs or loads; undefined when there is none. */
export function safeSvg(text: string): string | undefined {
  const svg = cleanMarkup(text, 'drawing').trim()
  if (!svg) return undefined
  const [opening = ''] = svg.split('>', 1)
  if (/\sxmlns\s*=/i.test(opening)) return `${svg}\n`
  return `${svg.replace(/^<svg/i, '<svg xmlns="http://www.w3.org/2000/svg"')}\n`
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
