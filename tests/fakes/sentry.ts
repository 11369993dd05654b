type Json = Record<string, unknown>

/** What Sentry says at a path: a status alone refuses. */
type Said = object | number

export const PROJECT = {
  id: '7',
  slug: 'web',
  name: 'Web',
  platform: 'javascript',
  organization: { slug: 'acme', name: 'Acme' },
}

/**
 * Sentry’s API for a token that sees acme/web. What it says goes by path, for a change with its
 * method before it; it knows nothing else. Lists come in pages, and issues as their search asks.
 *
 *     const sentry = playedSentry({ 'organizations/acme/issues/12/': issueOf(12) })
 *     const { call } = await testConnector(t, FOLDER, { service: sentry.fetch })
 */
export function playedSentry(says: Record<string, Said> = {}) {
  const answers = new Map<string, Said>(
    Object.entries({ 'organizations/': [PROJECT.organization], 'projects/': [PROJECT], ...says }),
  )
  const asked: string[] = []
  const sent: { to: string; body: unknown }[] = []

  return {
    /** Every path asked for with its query, the oldest first. */
    asked,
    /** All that was to be changed. */
    sent,

    async fetch(request: Request): Promise<Response> {
      const { pathname, searchParams } = new URL(request.url)
      const path = pathname.replace('/api/0/', '')
      asked.push(
        searchParams.size
          ? `${path}?${[...searchParams].map((pair) => pair.join('=')).join('&')}`
          : path,
      )
      const isRead = request.method === 'GET'
      const to = isRead ? path : `${request.method} ${path}`
      if (!isRead) sent.push({ to, body: await request.json() })

      const answer = answers.get(to) ?? 404
      if (typeof answer === 'number') return Response.json({ detail: 'No.' }, { status: answer })
      return isRead && Array.isArray(answer)
        ? issuePage(answer, searchParams)
        : Response.json(answer)
    },
  }
}

function issuePage(rows: Json[], query: URLSearchParams) {
  const words = query.get('query') ?? ''
  const since = /firstSeen:>(\S+)/.exec(words)?.[1] ?? ''
  const issues = rows.filter(({ firstSeen, substatus }) => {
    if (words.includes('is:regressed')) return substatus === 'regressed'
    return String(firstSeen) >= since
  })
  const start = Number(query.get('cursor') ?? 0)
  const end = start + Number(query.get('limit') ?? 100)
  // Sentry names a next page after the last one too.
  const link = `<https://sentry.io/>; rel="next"; results="${end < issues.length}"; cursor="${end}"`
  return Response.json(issues.slice(start, end), {
    headers: { link, 'x-hits': String(issues.length) },
  })
}

/** An unresolved issue of acme/web. */
export function issueOf(id: number, more: Json = {}): Json {
  return {
    id: String(id),
    shortId: `WEB-${id}`,
    title: 'TypeError: no tea',
    culprit: 'brew(pot)',
    level: 'error',
    count: '5',
    userCount: 1,
    status: 'unresolved',
    project: PROJECT,
    permalink: `https://acme.sentry.io/issues/${id}`,
    ...more,
  }
}
