/** "ByteDance’s", "Black Forest Labs’" */
export function possessive(name: string): string {
  return name.endsWith('s') ? `${name}’` : `${name}’s`
}

/** How long a service asks to wait. */
export function waitWords(seconds: number): string {
  if (seconds < 60) return `${Math.ceil(seconds)} seconds`
  return seconds < 120 ? 'a minute' : `${Math.ceil(seconds / 60)} minutes`
}

/** A service’s words on one line, without the id of its request. */
export function cleanWords(text: string): string {
  const line = text.trim().replace(/\s+/g, ' ')
  return line.replace(/ ?Request id: ?\S+$/i, '')
}

const EXAMPLE = '"a new video in the style of @2"'
export const EDIT_FIX = `For a new video from the references, say so (${EXAMPLE}); to change the clip itself, use Change a video.`
export const LENGTHEN_FIX = `To lengthen the clip, use Make it longer; for a new video from the references, say so (${EXAMPLE}).`
