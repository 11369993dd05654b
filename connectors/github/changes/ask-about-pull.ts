import { type FunctionContext, present, type Settlement } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { GitHubPull } from '../client/types.ts'
import { type Conversation, pullPath, whatOf } from '../conversations/thread.ts'
import { repoOf } from '../repos/page.ts'
import { askAbout } from './ask-about.ts'

/** The newest commit that the person was asked about, by call. */
const askedAbout = new WeakMap<FunctionContext, string>()

/**
 * Shows a pull request as it is now, before someone else approves or merges it for the person. What
 * is pushed before the answer doesn’t count as seen.
 */
export async function askAboutPull(
  { repo, number }: Conversation,
  doing: string,
  ctx: FunctionContext,
): Promise<Settlement> {
  const pull = { repo: repoOf(repo), number }
  const current = await client.call<GitHubPull>(pullPath(pull), { what: whatOf(pull) })
  const { title, user, head, base, changed_files: files } = current
  if (head?.sha) askedAbout.set(ctx, head.sha)
  const card = { title, by: user?.login, from: head?.ref, into: base?.ref, files }
  return askAbout(pull, doing, present({ ...card, commit: head?.sha?.slice(0, 7) }))
}

/** Undefined when the person did it themselves. */
export function commitAskedAbout(ctx: FunctionContext): string | undefined {
  return askedAbout.get(ctx)
}
