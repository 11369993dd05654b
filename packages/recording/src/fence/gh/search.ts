import { isOrg, ORG } from '../accounts.ts'
import type { GhCall } from './api-call.ts'
import { decoded } from './route.ts'

/** Quoted words are taken whole: what looks like a qualifier in them is none. */
const QUALIFIERS = /(-|NOT\s+)?(?<![\p{L}\p{N}_])(org|user|owner|repo):("[^"]*"|\S*)|"[^"]*"/giu

/** Why a query would look outside the organisation. */
export function refusedSearch(query: string): string | undefined {
  if (/(?:^|\s)OR(?:\s|$)/.test(query) || /[()]/.test(query.replace(/"[^"]*"/g, ''))) {
    return `a search under a flow stays in ${ORG}, and never says OR`
  }
  if (qualifiersIn(query).every(({ owner }) => isOrg(owner))) return undefined
  return `a search under a flow looks only in ${ORG}, never in another owner’s`
}

/** The query as it is sent: it names the organisation. */
export function searchInOrg(query: string): string {
  const isInside = qualifiersIn(query).some(({ name, negated }) => name === 'org' && !negated)
  return isInside ? query : `${query.trim()} org:${ORG}`.trim()
}

function qualifiersIn(query: string) {
  return [...query.matchAll(QUALIFIERS)].flatMap(([, not, name, value = '']) => {
    if (name === undefined) return []
    const [owner] = value.replace(/^"(.*)"$/s, '$1').split('/', 1)
    return [{ name: name.toLowerCase(), owner, negated: not !== undefined }]
  })
}

/** All that a call searches for: fields named "q", and such parts of its path. */
export function queriesIn({ path = '', fields }: GhCall): string[] {
  const inFields = fields.filter(isQuery).map(({ text }) => text.slice(2))
  const inPath = cutPath(path).parts.map(queryInPart)
  return [...inFields, ...inPath].filter((query) => query !== undefined)
}

export function isQuery({ text }: { text: string }): boolean {
  return text.startsWith('q=')
}

/** A path and the parts of its query. What stands after "#" is never sent. */
export function cutPath(path: string): { place: string; parts: string[] } {
  const [sent = ''] = path.split('#', 1)
  const [place = '', ...rest] = sent.split('?')
  const query = rest.join('?')
  return { place, parts: query ? query.split('&') : [] }
}

/** What a part "q=…" searches for; undefined for any other part, and for a broken escape. */
export function queryInPart(part: string): string | undefined {
  const [name = '', ...value] = part.split('=')
  return decoded(name) === 'q' ? decoded(value.join('=').replaceAll('+', ' ')) : undefined
}
