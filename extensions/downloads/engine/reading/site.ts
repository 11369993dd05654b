import { notBuilt } from '../state/not-built.ts'
import type { PageInfo, Site } from '../types/info.ts'

export function siteOf(info: PageInfo, link: string): Site {
  return notBuilt('siteOf', info, link)
}

/** By the link’s host alone; whatever text it is given, it throws nothing. */
export function siteOfLink(link: string): Site {
  return notBuilt('siteOfLink', link)
}
