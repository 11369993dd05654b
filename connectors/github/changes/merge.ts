import { type FunctionContext, present, type Settlement } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { GitHubPull, GitHubRepo } from '../client/types.ts'
import { pullPath, whatOf } from '../conversations/thread.ts'
import { MERGES, type Merge, mergesOf } from '../repos/merges.ts'
import { repoOf } from '../repos/page.ts'
import { askAbout } from './ask-about.ts'
import { pressCall } from './press-call.ts'

const WORDS = { doing: 'merge it', needs: 'Contents', press: 'Merge' }

interface PullToMerge {
  repo: string
  number: number
  method?: Merge | undefined
  /** The newest commit that was looked at: with a later one GitHub refuses. */
  commit?: string | undefined
}

/** The newest commit that the person was asked about, by call. */
const askedAbout = new WeakMap<FunctionContext, string>()

/** Shows the pull request as it is now; what is pushed before the answer isn’t merged. */
export async function askToMerge(
  { repo: named, number, method }: PullToMerge,
  ctx: FunctionContext,
): Promise<Settlement> {
  const pull = { repo: repoOf(named), number }
  const now = await client.call<GitHubPull>(pullPath(pull), { what: whatOf(pull) })
  const { title, user, head, base, changed_files: files } = now
  if (head?.sha) askedAbout.set(ctx, head.sha)
  const card = { title, by: user?.login, from: head?.ref, into: base?.ref, files, method }
  return askAbout(pull, 'Merge', present({ ...card, commit: head?.sha?.slice(0, 7) }))
}

/** Merges a pull request: by the way asked for, else by the first that its repository allows. */
export async function mergePull(
  { repo: named, number, method, commit }: PullToMerge,
  ctx: FunctionContext,
) {
  const repo = repoOf(named)
  const pull = { repo, number }
  const what = whatOf(pull)
  const body = present({
    merge_method: method ?? (await usualWay(repo)),
    sha: commit ?? askedAbout.get(ctx),
  })
  const options = { method: 'PUT', body, what }
  const { sha } = await pressCall<{ sha?: string }>(`${pullPath(pull)}/merge`, options, WORDS)
  return { summary: `Merged ${what}`, data: { number, sha } }
}

async function usualWay(repo: string): Promise<Merge> {
  const [first] = mergesOf(await client.call<GitHubRepo>(`repos/${repo}`, { what: repo }))
  return first ?? MERGES[0]
}
