import { notBuilt } from '../state/not-built.ts'

/** The hosts that words name: "https://Site.test/x" is "site.test". */
export function siteNames(words: unknown): string[] {
  return notBuilt('siteNames', words)
}

/** The sites that an experiment’s runs may reach, with all below them. */
export function sitesOf(pile: string): string[] {
  return notBuilt('sitesOf', pile)
}

/** Opens more sites, as the person agreed; gives all of them. */
export function addSites(pile: string, sites: unknown): string[] {
  return notBuilt('addSites', pile, sites)
}
