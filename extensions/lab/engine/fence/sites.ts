import { isRecord } from '#packages/contracts'
import { siteOf } from '#packages/sandbox'
import { ownFile } from './own-file.ts'

/** GitHub’s own, and the one that its raw files and releases come from. */
const GITHUB = ['github.com', 'githubusercontent.com']

const GITHUB_WORDS = ['github', 'a release from github']

/** The hosts that words name: "https://Site.test/x" is "site.test". */
export function siteNames(words: unknown): string[] {
  const list = Array.isArray(words) ? words : [words ?? []].flat()
  return [...new Set(list.flatMap(sitesIn))]
}

/** The sites that an experiment’s runs may reach, with all below them. */
export function sitesOf(pile: string): string[] {
  try {
    return sitesFile(pile).read()?.sites ?? []
  } catch {
    // What can’t be read opens nothing.
    return []
  }
}

/** Opens more sites, as the person agreed; gives all of them. */
export function addSites(pile: string, sites: unknown): string[] {
  const file = sitesFile(pile)
  const all = [...new Set([...(file.read()?.sites ?? []), ...siteNames(sites)])].sort()
  file.write({ sites: all })
  return all
}

function sitesIn(word: unknown): string[] {
  if (GITHUB_WORDS.includes(String(word).trim().toLowerCase())) return GITHUB
  const site = siteOf(word)
  if (!site?.includes('.')) return []
  const [own = ''] = GITHUB
  return site === own || site.endsWith(`.${own}`) ? [site, ...GITHUB] : [site]
}

function sitesFile(pile: string) {
  return ownFile<{ sites: string[] }>(pile, 'sites.json', (json) =>
    isRecord(json) && Array.isArray(json.sites) ? { sites: siteNames(json.sites) } : undefined,
  )
}
