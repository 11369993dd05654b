import { line, present, whenOf } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { GitHubUser } from '../client/types.ts'

const BIO_LETTERS = 200

interface Profile extends GitHubUser {
  company?: string | null
  location?: string | null
  bio?: string | null
  public_repos?: number
  owned_private_repos?: number
  total_private_repos?: number
  created_at?: string
  html_url?: string
}

/** Who the person is on GitHub, asked anew. */
export async function whoIAm() {
  const [user, organisations] = await Promise.all([
    client.call<Profile>('user', { what: 'Your account' }),
    client.call<GitHubUser[]>('user/orgs?per_page=100').catch(() => []),
  ])
  const { login = '', name, company, location, created_at: since } = user
  if (login) client.kept().me ??= login
  const orgs = organisations.flatMap((each) => each.login ?? [])
  const called = name ? ` (${name})` : ''
  const within = orgs.length ? `, in ${orgs.join(', ')}` : ''
  return {
    summary: `You are @${login}${called} on GitHub${within}`,
    data: present({
      login,
      name: name || undefined,
      company: company || undefined,
      location: location || undefined,
      bio: line(user.bio, BIO_LETTERS) || undefined,
      orgs,
      repos: present({
        public: user.public_repos ?? 0,
        private: user.owned_private_repos ?? user.total_private_repos,
      }),
      since: whenOf(since, { day: true }) || undefined,
      link: user.html_url,
    }),
  }
}
