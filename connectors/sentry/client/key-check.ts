import { count, present } from '#packages/contracts'
import { ask, type LookContext, Refused, type Way } from '#packages/engine'
import { apiOf, NOT_AN_ADDRESS, ownHost } from './address.ts'
import { headersFor } from './requests.ts'
import type { SentryOrg, SentryProject } from './types.ts'

const NO_SENTRY = { ok: false, error: 'wrong_key', said: NOT_AN_ADDRESS } as const

/** Which organizations and how many projects a token sees: it may be refused one of the two. */
export const look: NonNullable<Way['look']> = async ({ token = '', base }, context) => {
  let api: string
  try {
    api = apiOf(base)
  } catch {
    return NO_SENTRY
  }

  const orgs = await listed<SentryOrg>(context, `${api}/organizations/`, token)
  const projects = await listed<SentryProject>(context, `${api}/projects/`, token)
  if (orgs === 'refused' && projects === 'refused') throw new Refused('both')
  // Any page of another server may answer, but not with lists.
  if (!orgs || !projects) return NO_SENTRY

  const isWithoutOrgs = orgs === 'refused'
  const seenOrgs = isWithoutOrgs
    ? (projects as SentryProject[]).map(({ organization }) => organization)
    : orgs
  const names = new Set(seenOrgs.map(({ name, slug }) => name || slug))
  const counted =
    projects === 'refused'
      ? 'It can’t read your projects: give it project:read.'
      : `We can see ${count(projects.length, 'project')}.`
  return present({
    ok: true,
    who: [...names].join(', ') || undefined,
    account: accountOf(seenOrgs, api),
    seen: isWithoutOrgs
      ? `${counted} It can’t read your organizations: give it org:read.`
      : counted,
  })
}

/** Undefined for an answer that is no list. */
async function listed<Row>(
  context: Pick<LookContext, 'f'>,
  url: string,
  token: string,
): Promise<Row[] | 'refused' | undefined> {
  try {
    const body = await ask<unknown>(context, url, { headers: headersFor(token) })
    return Array.isArray(body) ? (body as Row[]) : undefined
  } catch (error) {
    if (error instanceof Refused) return 'refused'
    throw error
  }
}

/** What an account is filed under: "acme", or "acme@sentry.example.com" on a server of one’s own. */
function accountOf(orgs: SentryOrg[], api: string): string | undefined {
  const [first] = orgs.flatMap(({ slug }) => slug || []).toSorted()
  const host = ownHost(api)
  return first && host ? `${first}@${host}` : first
}
