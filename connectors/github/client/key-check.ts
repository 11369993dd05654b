import { count } from '#packages/contracts'
import { ask, type Way } from '#packages/engine'
import { API, headersFor } from './requests.ts'
import type { GitHubUser } from './types.ts'

/** The most repositories that one page gives. */
const REPOS = 100

/** Whose key it is, and how many repositories it sees: these may fail, the key is good then. */
export const look: NonNullable<Way['look']> = async ({ token }, context) => {
  const init = { headers: headersFor(token) }
  const { login } = await ask<GitHubUser>(context, `${API}/user`, init)
  const repos = await ask<unknown>(context, `${API}/user/repos?per_page=${REPOS}`, init).catch(
    () => undefined,
  )
  return {
    ok: true,
    ...(login && { who: `@${login}`, account: login }),
    ...(Array.isArray(repos) && { seen: `We can see ${repoCount(repos.length)}.` }),
  }
}

function repoCount(n: number) {
  return n >= REPOS ? `${REPOS}+ repositories` : count(n, 'repository', 'repositories')
}
