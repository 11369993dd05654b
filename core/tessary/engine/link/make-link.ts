import type { Link, LinkOptions } from '../types/link.ts'

export function makeLink(options: LinkOptions): Link {
  throw new Error(`not here yet: ${options.backoff}`)
}
