import { unwrapLogo } from '../kit/logo.ts'

/** What to do about a logo that is refused. */
export const LOGO_FIX =
  'Draw its logo with plain shapes only: path, circle, rect, line, polyline, polygon or ellipse.'

/** The tags that a logo may hold. All but the last draw. */
export const SHAPES = new Set('path circle rect line polyline polygon ellipse g'.split(' '))

/** Their attributes. */
export const SHAPE_ATTRS = new Set(
  [
    'class fill-rule clip-rule d cx cy r rx ry x y x1 y1 x2 y2 width height points transform',
    'fill stroke stroke-width stroke-linecap stroke-linejoin opacity fill-opacity stroke-opacity',
  ].flatMap((names) => names.split(' ')),
)

/** The outer tag may have these as well. */
const OUTER_ATTRIBUTES = new Set([
  ...SHAPE_ATTRS,
  ...['viewBox', 'preserveAspectRatio', 'xmlns', 'xmlns:xlink', 'xml:space', 'version'],
  ...['role', 'aria-hidden', 'focusable'],
])

const TAG = /<(\/?)([a-z]+)((?:\s+[a-z0-9-]+\s*=\s*"[^"<>]*")*)\s*\/?>/gi
const ATTRIBUTE = /([a-z0-9-]+)\s*=\s*"[^"]*"/gi

const OUTER_TAG = /^<svg\b([^>]*)>/i
/** A quote of the other kind would end the value wherever the tag is written anew. */
const OUTER_ATTRIBUTE = /\s([a-z0-9:-]+)\s*=\s*("[^"']*"|'[^"']*')/gi

/**
 * Why a logo that somebody else drew can’t be shown; undefined when it can. It goes into the
 * window’s own page, so it may hold nothing but shapes.
 */
export function glyphProblem(logo: string): string | undefined {
  let draws = false
  let odd: string | undefined
  const { body } = unwrapLogo(logo)
  const [, outer = ''] = (body !== logo && OUTER_TAG.exec(logo.trim())) || []
  const outerRest = outer.replace(OUTER_ATTRIBUTE, (_, name: string) => {
    if (!OUTER_ATTRIBUTES.has(name)) odd ??= name
    return ''
  })
  const rest = body.replace(TAG, (_, end: string, name: string, given: string) => {
    odd ??= oddIn(name, given)
    draws ||= !end && name !== 'g'
    return ''
  })
  if (odd) return `its logo holds “${odd}”; a logo is plain shapes (path, circle, rect, line…)`
  if (outerRest.trim() || rest.trim()) return 'its logo is not plain shapes'
  return draws ? undefined : 'its logo draws nothing'
}

function oddIn(name: string, given: string) {
  if (!SHAPES.has(name)) return name
  return [...given.matchAll(ATTRIBUTE)]
    .map(([, attribute = '']) => attribute)
    .find((attribute) => !SHAPE_ATTRS.has(attribute))
}
