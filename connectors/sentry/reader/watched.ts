import { client } from '../client/index.ts'
import type { SentryProject } from '../client/types.ts'

/**
 * The projects whose issues come to the Inbox, by organization: the starred ones, else
 * those of the person’s teams, else all.
 */
export async function watchedProjects(): Promise<Map<string, SentryProject[]>> {
  const all = await client.projects()
  const starred = all.filter(({ isBookmarked }) => isBookmarked)
  const teams = all.filter(({ isMember }) => isMember)
  const watched = [starred, teams].find(({ length }) => length) ?? all
  return Map.groupBy(watched, ({ organization }) => organization.slug)
}
