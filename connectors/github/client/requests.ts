import { badInput } from '#packages/contracts'

/** https://docs.github.com/en/rest */
export const API = 'https://api.github.com'

export const ACCEPT = 'application/vnd.github+json'

/** GitHub refuses requests that don’t say who asks. */
export function headersFor(key?: string): Record<string, string> {
  return {
    accept: ACCEPT,
    'user-agent': 'the-tessary',
    ...(key && { authorization: `Bearer ${key}` }),
  }
}

/**
 * A name as one piece of a path. Throws 400 for nothing and for dots alone: they would lead to
 * another address, such as the one that takes off every label.
 */
export function segment(name: string): string {
  if (/^\.*$/.test(name)) throw badInput(`“${name}” isn’t a name on GitHub.`)
  return encodeURIComponent(name)
}

/** A path with its query, without the fields that are undefined. */
export function queried(
  path: string,
  query: Record<string, string | number | boolean | undefined>,
): string {
  const pairs = Object.entries(query).flatMap(([name, value]) =>
    value === undefined ? [] : [`${name}=${encodeURIComponent(value)}`],
  )
  return `${path}?${pairs.join('&')}`
}
