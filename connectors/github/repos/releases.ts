import { count, line, present } from '#packages/contracts'
import { client } from '../client/index.ts'
import { clipped } from '../text/clipped.ts'
import { repoOf } from './page.ts'

const NOTES_LETTERS = 4_000

interface GitHubRelease {
  tag_name?: string
  name?: string | null
  body?: string | null
  published_at?: string | null
  html_url?: string
  prerelease?: boolean
}

/** A repository’s newest releases, for anyone who may see it. */
export async function listReleases({ repo: named, count: most }: { repo: string; count: number }) {
  const repo = repoOf(named)
  const releases = await client.read<GitHubRelease[]>(
    `repos/${repo}/releases?per_page=${most}`,
    repo,
  )
  return {
    summary: releases.length
      ? `${releases.length >= most ? 'The newest ' : ''}${count(releases.length, 'release')} of ${repo}`
      : `${repo} has no releases`,
    data: releases.map(({ tag_name: tag, name, body, published_at: at, html_url, prerelease }) =>
      present({
        tag,
        name: line(name, 120) || tag,
        at: at ? Date.parse(at) : undefined,
        notes: clipped((body ?? '').trim(), NOTES_LETTERS) || undefined,
        early: prerelease || undefined,
        link: html_url,
      }),
    ),
  }
}
