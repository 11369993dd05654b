import { badInput, blocked, type Caller } from '#packages/contracts'
import { inOwnNetwork } from '../program/own-network.ts'
import type { LinkPlace } from '../types/info.ts'

const SCHEME = /^[a-z][\w+.-]*:\/\//i

/** Words in the name of a query’s key that tell of a key or a secret. */
const SECRET =
  /^(api|access|secret|private)?(key|token|secret|password|passwd|pwd|auth|signature|sig)$/

/** Segments of X’s own pages, which are no person’s. */
const X_PAGES = [
  'about',
  'compose',
  'download',
  'explore',
  'hashtag',
  'home',
  'i',
  'intent',
  'jobs',
  'login',
  'messages',
  'notifications',
  'privacy',
  'search',
  'settings',
  'share',
  'signup',
  'tos',
]

/** What a channel has videos on. */
const YT_TABS = ['videos', 'shorts', 'streams']

const PASTE = 'Paste it yourself if you want it saved.'

/**
 * A link as text, written out as browsers do. Throws 400 for what is no web address. With a caller who
 * isn’t the person it also refuses (403) this computer’s own network and links that hold a key.
 */
export async function linkOf(text: string, caller?: Caller): Promise<string> {
  const typed = text.trim()
  const url = URL.parse(SCHEME.test(typed) ? typed : `https://${typed}`)
  if (!url) throw badInput('That isn’t a link.', { fix: 'Paste a link to a video or a song.' })
  if (!/^https?:$/.test(url.protocol)) {
    throw badInput('That isn’t a link to a page.', {
      fix: 'Paste a link that starts with https://',
    })
  }
  if (caller && !caller.user) {
    if (await inOwnNetwork(url.href)) {
      throw blocked('This link leads into your own network.', PASTE)
    }
    if (url.password || [...url.searchParams.keys()].some(isSecret)) {
      throw blocked('This link holds a key.', PASTE)
    }
  }
  return url.href
}

/** "api_key", "X-Amz-Signature" and "accessToken", but not "keyword". */
function isSecret(name: string) {
  const words = name.replace(/([a-z])([A-Z])/g, '$1-$2').toLowerCase()
  return words.split(/[^a-z]+/).some((word) => SECRET.test(word))
}

/** The path’s parts of a link to X; nothing for another site. */
export function pathOnX(link: string): string[] | undefined {
  const url = URL.parse(link)
  if (!url || !/^(www\.|mobile\.)?(x|twitter)\.com$/.test(url.hostname)) return undefined
  return url.pathname.split('/').filter(Boolean)
}

/** Whether it is a person’s page on X, which needs a sign-in. */
export function isXPerson(link: string): boolean {
  const path = pathOnX(link)
  const [person] = path ?? []
  if (!path || !person || path.includes('status')) return false
  return !X_PAGES.includes(person.toLowerCase())
}

/** The page to read: of a channel one of its tabs, of a video in a list that list. */
export function listOf(link: string): LinkPlace {
  const elsewhere = { source: link.trim(), channel: false, playlist: false }
  const url = URL.parse(elsewhere.source)
  if (!url || !/(^|\.)youtube\.com$/.test(url.hostname)) return elsewhere

  const site = 'https://www.youtube.com'
  const list = url.searchParams.get('list')
  if (list && /^\/(playlist|watch)/.test(url.pathname)) {
    const source = `${site}/playlist?list=${encodeURIComponent(list)}`
    return { source, channel: false, playlist: true }
  }
  const path = url.pathname.split('/').filter(Boolean)
  const [first = '', second] = path
  const isNamed = ['channel', 'c', 'user'].includes(first) && second !== undefined
  if (!first.startsWith('@') && !isNamed) return elsewhere
  const base = path.slice(0, isNamed ? 2 : 1)
  const tab = path[base.length]?.toLowerCase() ?? ''
  const source = [site, ...base, YT_TABS.includes(tab) ? tab : 'videos'].join('/')
  return { source, channel: true, playlist: false }
}
