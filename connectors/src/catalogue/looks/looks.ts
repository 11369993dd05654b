import { ask } from '#packages/engine'
import { atlassian } from './atlassian.ts'
import { bucket } from './bucket.ts'
import { bearer, counted, type Look, optional, weSee } from './look.ts'
import { postgres } from './postgres.ts'
import { shopify } from './shopify.ts'

/** The most that these services list at once. */
const PAGE = 100

const NOTION = 'https://api.notion.com/v1'
const LINEAR = 'https://api.linear.app/graphql'
const AIRTABLE = 'https://api.airtable.com/v0/meta'
const VERCEL = 'https://api.vercel.com'
const DISCORD = 'https://discord.com/api/v10/users/@me'

/** Linear’s personal keys go without the word before them: https://linear.app/developers/graphql */
const LINEAR_KEY = 'lin_api_'

/**
 * One question with the key for each service: whose is it? The first request proves the key, so a
 * look at every account gets on with that one alone.
 */
export const LOOKS: Record<string, Look> = {
  async gitlab({ token = '' }, x) {
    const headers = { 'private-token': token }
    const { username } = await ask<{ username?: string }>(x, 'https://gitlab.com/api/v4/user', {
      headers,
    })
    return { ok: true, who: username && `@${username}` }
  },

  async elevenlabs({ token = '' }, x) {
    const headers = { 'xi-api-key': token }
    const user = await ask<{ first_name?: string }>(x, 'https://api.elevenlabs.io/v1/user', {
      headers,
    })
    return { ok: true, who: user.first_name }
  },

  async stripe({ token }, x) {
    const account = await ask<{
      settings?: { dashboard?: { display_name?: string } }
      business_profile?: { name?: string }
      email?: string
    }>(x, 'https://api.stripe.com/v1/account', { headers: bearer(token) })
    const { settings, business_profile: business, email } = account
    return { ok: true, who: settings?.dashboard?.display_name || business?.name || email }
  },

  async youtube({ token }, x) {
    const headers = bearer(token)
    const userInfo = 'https://openidconnect.googleapis.com/v1/userinfo'
    const { email } = await ask<{ email?: string }>(x, userInfo, { headers })
    const lists = 'https://www.googleapis.com/calendar/v3/users/me/calendarList?maxResults=250'
    const { items } = (await optional(ask<{ items?: unknown[] }>(x, lists, { headers }))) ?? {}
    const line = items && `We can see your mail and ${counted(items.length, 'calendar')}.`
    return { ok: true, who: email, seen: line }
  },

  async microsoft({ token }, x) {
    const me = await ask<{ mail?: string; userPrincipalName?: string }>(
      x,
      'https://graph.microsoft.com/v1.0/me',
      { headers: bearer(token) },
    )
    return { ok: true, who: me.mail || me.userPrincipalName }
  },

  async notion({ token }, x) {
    const headers = {
      ...bearer(token),
      'notion-version': '2022-06-28',
      'content-type': 'application/json',
    }
    const me = await ask<{ name?: string; bot?: { workspace_name?: string } }>(
      x,
      `${NOTION}/users/me`,
      { headers },
    )
    const body = JSON.stringify({
      filter: { property: 'object', value: 'page' },
      page_size: PAGE,
    })
    const pages = await optional(
      ask<{ results?: unknown[] }>(x, `${NOTION}/search`, { method: 'POST', headers, body }),
    )
    return {
      ok: true,
      who: me.bot?.workspace_name || me.name,
      seen: pages && sharedPages(pages.results?.length ?? 0),
    }
  },

  async linear({ token = '' }, x) {
    const authorization = token.startsWith(LINEAR_KEY) ? token : `Bearer ${token}`
    const { data } = await ask<{
      data?: { viewer?: { email?: string }; teams?: { nodes?: unknown[] } }
    }>(
      x,
      LINEAR,
      {
        method: 'POST',
        headers: { authorization, 'content-type': 'application/json' },
        body: JSON.stringify({
          query: '{ viewer { email } teams(first: 250) { nodes { id } } }',
        }),
      },
      (answer) => !answer.data?.viewer,
    )
    return { ok: true, who: data?.viewer?.email, seen: weSee(data?.teams?.nodes ?? [], 'team') }
  },

  atlassian,

  async dropbox({ token }, x) {
    const { email } = await ask<{ email?: string }>(
      x,
      'https://api.dropboxapi.com/2/users/get_current_account',
      { method: 'POST', headers: bearer(token) },
    )
    return { ok: true, who: email }
  },

  async asana({ token }, x) {
    const { data } = await ask<{ data?: { email?: string; workspaces?: unknown[] } }>(
      x,
      'https://app.asana.com/api/1.0/users/me',
      { headers: bearer(token) },
    )
    return { ok: true, who: data?.email, seen: weSee(data?.workspaces, 'workspace') }
  },

  async airtable({ token }, x) {
    const headers = bearer(token)
    const me = await ask<{ id?: string; email?: string }>(x, `${AIRTABLE}/whoami`, { headers })
    const more = await optional(ask<{ bases?: unknown[] }>(x, `${AIRTABLE}/bases`, { headers }))
    return { ok: true, who: me.email || me.id, seen: weSee(more?.bases, 'base') }
  },

  async hubspot({ token }, x) {
    const { portalId } = await ask<{ portalId?: number }>(
      x,
      'https://api.hubapi.com/account-info/v3/details',
      { headers: bearer(token) },
    )
    return { ok: true, who: portalId ? `account ${portalId}` : undefined }
  },

  async vercel({ token }, x) {
    const headers = bearer(token)
    const { user } = await ask<{ user?: { username?: string; email?: string } }>(
      x,
      `${VERCEL}/v2/user`,
      { headers },
    )
    const more = await optional(
      ask<{ projects?: unknown[] }>(x, `${VERCEL}/v9/projects?limit=${PAGE}`, { headers }),
    )
    return {
      ok: true,
      who: user?.username || user?.email,
      seen: weSee(more?.projects, 'project', PAGE),
    }
  },

  async discord({ token }, x) {
    const headers = { authorization: `Bot ${token}` }
    const { username } = await ask<{ username?: string }>(x, DISCORD, { headers })
    const servers = await optional(ask<unknown[]>(x, `${DISCORD}/guilds`, { headers }))
    return { ok: true, who: username, seen: Array.isArray(servers) ? botIn(servers) : undefined }
  },

  shopify,
  postgres,
  bucket,
}

function sharedPages(n: number) {
  return n
    ? `Shared with ${counted(n, 'page', PAGE)}.`
    : 'It can’t see any page yet. Share a page with it: ••• › Connections.'
}

function botIn(servers: unknown[]) {
  return servers.length
    ? `The bot is in ${counted(servers.length, 'server')}.`
    : 'The bot isn’t in a server yet. Open the link in step 5 to add it.'
}
