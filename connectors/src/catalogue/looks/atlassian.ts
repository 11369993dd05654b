import { ask } from '#packages/engine'
import { counted, hostIn, type Look, optional } from './look.ts'

const CLOUD = '.atlassian.net'

/** The question goes to the person’s own site. */
export const atlassian: Look = async ({ token, email = '', site }, x) => {
  const host = hostIn(site)
  if (!host || !email.trim()) {
    const line = 'Give your email and your site’s address too.'
    return { ok: false, error: 'wrong_key', said: line }
  }
  const address = `https://${host.includes('.') ? host : host + CLOUD}`
  const pass = Buffer.from(`${email.trim()}:${token}`).toString('base64')
  const headers = { authorization: `Basic ${pass}`, accept: 'application/json' }
  const me = await ask<{ emailAddress?: string; displayName?: string }>(
    x,
    `${address}/rest/api/3/myself`,
    { headers },
  )
  const visible = await optional(
    ask<{ total?: number; values?: unknown[] }>(
      x,
      `${address}/rest/api/3/project/search?maxResults=50`,
      { headers },
    ),
  )
  const projects = visible?.total ?? visible?.values?.length ?? 0
  return {
    ok: true,
    who: me.emailAddress || me.displayName,
    seen: visible && `We can see ${counted(projects, 'Jira project')}.`,
  }
}
