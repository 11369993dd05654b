/**
 * Where a link in somebody’s words may lead: to a place in the window, to a page, or to a letter. A
 * model may have read the words elsewhere, so all else is only told.
 */
export function linkTarget(href: string): { place: string } | { address: string } | undefined {
  if (/^#\/\w/.test(href)) return { place: href }
  if (!/^(?:https?:\/\/|mailto:)/i.test(href) || !URL.canParse(href)) return undefined
  return { address: href }
}

/**
 * Whether a picture in somebody’s words is one of the door’s: a plain path. A query could carry
 * words to whom a route asks, and a picture is asked for without a press.
 */
export function isDoorPicture(href: string): boolean {
  return /^(?:\/[\w%~-][\w%~.-]*)+$/.test(href)
}
