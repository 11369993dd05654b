import { badInput } from '#packages/contracts'

export const HOSTED_HOST = 'sentry.io'
export const HOSTED = `https://${HOSTED_HOST}`

/** https://docs.sentry.io/api/ */
const API_PATH = '/api/0'

/** Servers of their own: https://docs.sentry.io/organization/data-storage-location/ */
const REGIONS = ['us', 'de']

export const NOT_AN_ADDRESS = 'That isn’t the address of a Sentry.'

/** Where the pages of a Sentry begin, behind the path it may be installed under. */
const PAGES = /\/(?:organizations|settings|issues|projects|auth)(?:\/|$)/

/**
 * The API’s address for a Sentry’s, as people copy it from any of its pages; the hosted service’s
 * for none. Throws 400 for what is no address.
 */
export function apiOf(base = ''): string {
  const typed = base.trim()
  if (!typed) return HOSTED + API_PATH
  const url = URL.parse(withScheme(typed))
  if (!url) {
    throw badInput(
      NOT_AN_ADDRESS,
      'Paste its address as your browser shows it, as in https://sentry.example.com.',
    )
  }
  const { hostname, origin, pathname } = url
  // An organization’s subdomain is no server of its own.
  if (isHosted(hostname) && !isRegion(hostname)) return HOSTED + API_PATH
  const [path = ''] = pathname.split(pathname.includes(API_PATH) ? API_PATH : PAGES)
  return origin + withoutSlashes(path) + API_PATH
}

/** The address of a Sentry’s pages, by its API’s. */
export function webOf(api: string): string {
  return api.slice(0, -API_PATH.length)
}

/** The host of a self-hosted Sentry, undefined on the hosted service. */
export function ownHost(api: string): string | undefined {
  const { host } = new URL(api)
  return isHosted(host) ? undefined : host
}

/** The organization that a host of the hosted service names. */
export function orgOfHost(hostname: string): string | undefined {
  const isSubdomain = isHosted(hostname) && hostname !== HOSTED_HOST
  return isSubdomain && !isRegion(hostname) ? hostname.split('.', 1)[0] : undefined
}

export function withScheme(link: string): string {
  return /^https?:\/\//i.test(link) ? link : `https://${link}`
}

export function withoutSlashes(text: string): string {
  // Looking back keeps a long row of slashes from being tried from each of them.
  return text.replace(/(?<!\/)\/+$/, '')
}

function isHosted(host: string) {
  return host === HOSTED_HOST || host.endsWith(`.${HOSTED_HOST}`)
}

function isRegion(hostname: string) {
  return REGIONS.some((region) => hostname.startsWith(`${region}.`))
}
