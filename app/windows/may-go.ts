import { SCREENS } from '../places.ts'
import type { Platform } from '../platform/types.ts'

/** Models and strangers write links too: no other scheme may start a program of this computer. */
const OUTSIDE = ['http:', 'https:', 'mailto:']

/** The page that windows show. While the window is being worked on, the person serves their own. */
export function startPage({ env }: Pick<Platform, 'env'>): URL {
  return new URL(env.TESSARY_UI_URL || SCREENS.page)
}

/**
 * Whether a window’s page may be replaced by this address: by the start page alone, since the new
 * page gets the bridge, and with it the door’s token. Other links are opened outside.
 */
export function mayGo(platform: Pick<Platform, 'env' | 'openOutside'>, address: string): boolean {
  if (isStartPage(platform, address)) return true
  openOutside(platform, address)
  return false
}

export function openOutside({ openOutside }: Pick<Platform, 'openOutside'>, address: string) {
  if (!OUTSIDE.includes(URL.parse(address)?.protocol ?? '')) return
  openOutside(address).catch((error) => console.error('opening a link', error))
}

/**
 * Whether the start page asks, by its address or its origin alone. The frame around an extension’s
 * screen comes from the same place.
 */
export function isOwnPage(platform: Pick<Platform, 'env'>, address: string): boolean {
  const url = URL.parse(address)
  const start = startPage(platform)
  if (url?.protocol !== start.protocol || url.host !== start.host) return false
  return ['', '/', start.pathname].includes(url.pathname)
}

function isStartPage(platform: Pick<Platform, 'env'>, address: string) {
  const url = URL.parse(address)
  const start = startPage(platform)
  if (platform.env.TESSARY_UI_URL) return url?.origin === start.origin
  if (url) url.hash = ''
  return url?.href === start.href
}
