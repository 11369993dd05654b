import { badInput, missing } from '#packages/contracts'
import { type ConnectorKit, defineClient } from '#packages/engine'
import { webOf } from './address.ts'
import { notFound } from './answers.ts'
import { keptLists } from './kept-lists.ts'
import { issueRef, orgRef, projectRef } from './references.ts'
import { apiFor, call, page } from './requests.ts'
import type { SentryProject } from './types.ts'

/**
 * Sentry as the account in hand reaches it, the hosted service or a server of the person’s own.
 * Paths are relative to the API’s address, and `what` names the thing asked for in a failure.
 */
export const client = defineClient({
  key: 'connector.sentry',
  make(kit) {
    const lists = keptLists()

    /** The organization meant: the one named, else the only one. */
    async function orgFor(using: ConnectorKit, named = ''): Promise<string> {
      if (named.trim()) return orgRef(named)
      const [first, ...others] = await lists.orgs(using)
      if (!first) throw missing('The Sentry token can’t see any organization.')
      if (!others.length) return first.slug
      const slugs = [first, ...others].map(({ slug }) => slug)
      throw badInput('Say which Sentry organization.', `The token sees ${slugs.join(', ')}.`)
    }

    return {
      get: <Body>(path: string, what?: string) => call<Body>(kit(), path, what),
      page: <Body>(path: string, what?: string) => page<Body>(kit(), path, what),
      put: <Body>(path: string, body: unknown, what?: string) =>
        call<Body>(kit(), path, what, { method: 'PUT', body }),

      /** The address of its pages, for links that Sentry didn’t give. */
      web: async () => webOf(await apiFor(kit())),

      orgs: () => lists.orgs(kit()),
      projects: () => lists.projects(kit()),

      /** An issue by its link, number or short id; `org` counts where these name none. */
      async issue(text: string, org?: string): Promise<{ org: string; id: string }> {
        const using = kit()
        const ref = issueRef(text)
        if ('id' in ref) return { org: await orgFor(using, ref.org ?? org), id: ref.id }
        const slug = await orgFor(using, org)
        const path = `organizations/${slug}/shortids/${ref.short}/`
        const what = `the issue ${ref.short}`
        const { groupId } = await call<{ groupId?: string | number }>(using, path, what)
        if (!groupId) throw notFound(what)
        return { org: slug, id: String(groupId) }
      },

      /** A project by its link, its slug, or organization/project. */
      async project(text: string): Promise<SentryProject> {
        const { org, slug } = projectRef(text)
        const projects = (await lists.projects(kit())).filter(
          ({ slug: each, organization }) => each === slug && (!org || organization.slug === org),
        )
        const [first, ...others] = projects
        if (!first) {
          const name = org ? `${org}/${slug}` : slug
          throw missing(`Sentry has no project ${name} the token can see.`)
        }
        if (!others.length) return first
        const orgs = projects.map(({ organization }) => organization.slug)
        throw badInput(
          `Say which organization’s ${slug}.`,
          `It is in ${orgs.join(' and ')}: write it as organization/${slug}.`,
        )
      },

      /** The account in one line, for Settings. */
      async identity() {
        const using = kit()
        const slugs = (await lists.orgs(using)).map(({ slug }) => slug)
        const { host } = new URL(await apiFor(using))
        return `${slugs.join(', ') || 'no organization'} · ${host}`
      },

      now: () => kit().now(),
      sleep: (ms: number) => kit().sleep(ms),
    }
  },
})
