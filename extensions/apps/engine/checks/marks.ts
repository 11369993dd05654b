import type { LookFinding } from './look-rule.ts'

/** A larger one is a picture. */
const LARGEST = 64
const SHAPES = ['path', 'circle', 'rect', 'ellipse', 'polygon']
const INNER_TAG = /<([A-Za-z][\w.]*)([^<>]*)/g

const SAYS =
  'a mark drawn by hand: draw it as the kit draws a mark, <svg className="wsm" viewBox="0 0 24 24"> with filled shapes of className t1 and t2 (its logo, or one of the kit’s marks in How it looks).'

/** Small drawings that aren’t drawn as the kit draws its marks. */
export function* handDrawnMarks(code: string): Generator<LookFinding | undefined> {
  const lastClosing = code.lastIndexOf('</svg>')
  let at = code.indexOf('<svg')
  while (at >= 0) {
    const opened = tagEnd(code, at)
    // Without an end there is none for any later one either.
    if (opened < 0) break
    const isAlone = code[opened - 1] === '/'
    // Else only its name stands there.
    const isWhole = isAlone || opened < lastClosing
    const end = isWhole && !isAlone ? code.indexOf('</svg>', opened) : opened

    const tag = code.slice(at, opened)
    const isSvg = isWhole && /^<svg[\s/>]/.test(code.slice(at, at + 5))
    const isWrong = isSvg && !isLarge(tag) && !isKitMark(tag, code.slice(opened + 1, end))
    yield isWrong ? { at, says: SAYS } : undefined
    at = code.indexOf('<svg', end)
  }
}

/** Where a tag’s ">" stands; an arrow’s is none. */
function tagEnd(code: string, from: number) {
  let end = code.indexOf('>', from)
  while (end > 0 && code[end - 1] === '=') end = code.indexOf('>', end + 1)
  return end
}

/** Also where its size is worked out as it is drawn: that is a chart. */
function isLarge(tag: string) {
  if (/\bviewBox=\{(?!\s*["'`][^"'`$]*["'`])/.test(tag)) return true
  const box = /\bviewBox=\{?["'`]([^"'`]*)/.exec(tag)?.[1]
  if (box !== undefined) {
    const [, , width = 0, height = 0] = box
      .trim()
      .split(/[\s,]+/)
      .map(Number)
    return Math.max(width, height) > LARGEST
  }
  const size = /(?<![\w-])(?:width|height)=\{?["'`]?([\d.]+)/.exec(tag)?.[1]
  return Number(size) > LARGEST
}

function isKitMark(tag: string, inside: string) {
  if (!/\bclassName=\{?["'`][^"'`]*(?<![\w-])wsm(?![\w-])/.test(tag)) return false
  if (tag.includes('dangerouslySetInnerHTML')) return true
  const shapes = [...inside.matchAll(INNER_TAG)]
  return shapes.length > 0 && shapes.every(([, name = '', rest = '']) => isKitShape(name, rest))
}

function isKitShape(name: string, attributes: string) {
  const isFilled = /\bclassName=\{?["'`]t[12]["'`]/.test(attributes)
  return SHAPES.includes(name) && isFilled && !/(?<![\w-])(?:fill|stroke)[\w-]*=/.test(attributes)
}
