const TAGS = 'svg|g|path|circle|rect|line|polyline|polygon|ellipse'
const ATTRIBUTES =
  'class|fill-rule|clip-rule|d|[cr]?[xy]|[xy][12]|r|width|height|points|transform|fill|stroke|' +
  'stroke-width|stroke-linecap|stroke-linejoin|(?:fill-|stroke-)?opacity|viewBox|xmlns|' +
  'preserveAspectRatio|aria-hidden|role|focusable'
const PLAIN = new RegExp(
  `^(?:\\s*</?(?:${TAGS})(?:\\s+(?:${ATTRIBUTES})\\s*=\\s*(?:"[^"<>&]*"|'[^'<>&]*'))*\\s*/?>)+\\s*$`,
)

/**
 * A logo as `extension.ts` holds it (a whole svg, or the inside of one on a 24 by 24 grid), as the
 * page may show it. Plain shapes go into the page and take its colours. All else is a picture of its
 * own: there nothing runs, nothing is fetched, and its ids don’t meet those of others.
 */
export function readLogo(logo: string): { svg: string } | { picture: string } {
  const text = logo.trim()
  const svg = /^<svg\b/i.test(text) ? text : `<svg viewBox="0 0 24 24">${text}</svg>`
  if (PLAIN.test(svg)) return { svg }
  const whole = svg.includes('xmlns=')
    ? svg
    : svg.replace(/^<svg\b/i, '<svg xmlns="http://www.w3.org/2000/svg"')
  return { picture: `data:image/svg+xml,${encodeURIComponent(whole)}` }
}
