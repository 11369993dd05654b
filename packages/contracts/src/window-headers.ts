const ASKED_ANEW = { 'cache-control': 'no-store' }

/**
 * The frame’s own policy stops no look-up of a name, and a name can carry words out:
 * https://wicg.github.io/connection-allowlists/
 */
const REACHES_US_ALONE = { 'connection-allowlist': '(response-origin)' }

/** The files’ names change with what is in them. The frame around a screen has no origin. */
const FILE_HEADERS = {
  'cache-control': 'public, max-age=31536000, immutable',
  'access-control-allow-origin': '*',
}

/**
 * What a file of the window is sent with, whoever serves it; `name` as in the window’s folder.
 * `door` is the address of the engine’s door, where the port may be "*".
 */
export function windowHeaders(name: string, door: string): Record<string, string> {
  if (name === 'index.html') return { ...ASKED_ANEW, 'content-security-policy': policyFor(door) }
  if (name === 'frame.html') return { ...ASKED_ANEW, ...REACHES_US_ALONE }
  return FILE_HEADERS
}

/** The page reaches itself and the door, and nothing else in the world. */
function policyFor(door: string) {
  const socket = door.replace('http', 'ws')
  return [
    "default-src 'none'",
    "script-src 'self'",
    // Logos are drawings with styles of their own.
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' ${door} data: blob:`,
    `media-src ${door} blob:`,
    `font-src 'self' ${door} data:`,
    `connect-src 'self' ${door} ${socket}`,
    `frame-src 'self' ${door}`,
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ].join('; ')
}
