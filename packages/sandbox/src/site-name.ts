const LABEL = '[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?'
const SITE = new RegExp(`^(?=.{1,253}$)${LABEL}(\\.${LABEL})*$`)

/** Whatever ends in a number is read as one: "127.1", "0x7f000001". */
const IP_ADDRESS = /(^|\.)(\d+|0x[\da-f]*)$/

/**
 * The site in what someone wrote (a link, a name, "*.name"); null when there is none. An IP address
 * is no site: nobody could tell whose it is.
 */
export function siteOf(said: unknown): string | null {
  const site = String(said ?? '')
    .trim()
    .toLowerCase()
    .replace(/^[a-z][a-z0-9+.-]*:\/\//, '')
    .replace(/[/?#].*$/s, '')
    .replace(/:\d+$/, '')
    .replace(/^\*\./, '')
    .replace(/\.$/, '')
  return SITE.test(site) && !IP_ADDRESS.test(site) ? site : null
}

/** Whether a host is one of the sites or lies below one. */
export function isAllowed(host: string, sites: string[]): boolean {
  const name = host.toLowerCase().replace(/^\[/, '').replace(/\]$/, '').replace(/\.$/, '')
  return sites.some((site) => name === site || name.endsWith(`.${site}`))
}
