import type { FetchLike } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'
import type { SlackMessage } from '../types/index.ts'

/** Notes the messages that are posted to Slack. */
export function madeTap(
  fetch: FetchLike,
  options: { nameOf(value: string): string | null; unmask?(text: string): string },
): { fetch: FetchLike; made: { slack: SlackMessage }[] } {
  return notBuilt('madeTap', fetch, options)
}
