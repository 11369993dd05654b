/** What GitHub says at a path: a status alone refuses. */
type Said = object | number

/**
 * GitHub’s API for one account, ada. What it says goes by path, for a change with its method before
 * it; it knows nothing else. Lists come in pages as GitHub gives them.
 *
 *     const github = playedGitHub({ 'repos/acme/web/issues/7': { number: 7, title: 'Tea' } })
 *     const { call } = await testConnector(t, FOLDER, { service: github.fetch })
 */
export function playedGitHub(says: Record<string, Said> = {}) {
  const answers = new Map<string, Said>(Object.entries({ user: { login: 'ada' }, ...says }))
  const asked: string[] = []
  const sent: { to: string; body: unknown }[] = []

  return {
    /** Every path asked for with its query, the oldest first. */
    asked,
    /** All that was to be changed. */
    sent,

    async fetch(request: Request): Promise<Response> {
      const { pathname, search, searchParams } = new URL(request.url)
      const path = pathname.slice(1)
      asked.push(decodeURIComponent(path + search))
      const isRead = request.method === 'GET'
      const to = isRead ? path : `${request.method} ${path}`
      if (!isRead) {
        const text = await request.text()
        sent.push({ to, body: text ? JSON.parse(text) : undefined })
      }

      const answer = answers.get(to) ?? 404
      if (typeof answer === 'number') return Response.json({ message: 'No.' }, { status: answer })
      if (!isRead || !Array.isArray(answer)) return Response.json(answer)
      const hits = path === 'search/issues' ? ofOneKind(answer, searchParams.get('q')) : answer
      if (!hits) {
        const message = "Query must include 'is:issue' or 'is:pull-request'"
        return Response.json({ message }, { status: 422 })
      }
      const size = Number(searchParams.get('per_page') ?? 30)
      const start = (Number(searchParams.get('page') ?? 1) - 1) * size
      const page = hits.slice(start, start + size)
      const isSearch = path.startsWith('search/')
      return Response.json(isSearch ? { items: page, total_count: hits.length } : page)
    },
  }
}

/** The search takes one kind at a time. */
function ofOneKind(hits: { pull_request?: object }[], query: string | null) {
  const [, kind] = /\bis:(issue|pr|pull-request)\b/.exec(query ?? '') ?? []
  return kind && hits.filter((hit) => (hit.pull_request === undefined) === (kind === 'issue'))
}

/** An issue or pull request as a search finds it. */
export function hitOf(number: number, more: object = {}) {
  return {
    number,
    title: 'Tea',
    state: 'open',
    comments: 0,
    user: { login: 'grace' },
    repository_url: 'https://api.github.com/repos/acme/web',
    html_url: `https://github.com/acme/web/issues/${number}`,
    ...more,
  }
}
