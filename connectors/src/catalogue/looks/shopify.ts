import { ask, type LookContext } from '#packages/engine'
import { hostIn, type Look } from './look.ts'

const STORES = '.myshopify.com'
const VERSION = '2025-10'

/**
 * A store’s own app has a client id and a secret, with which a key is made that lasts for hours;
 * an older custom app has a key that stays.
 */
export const shopify: Look = async (credentials, x) => {
  const store = `https://${storeOf(credentials.store)}`
  const key =
    credentials.client && credentials.secret ? await madeKey(store, credentials, x) : undefined
  const headers = { 'x-shopify-access-token': key?.token ?? credentials.token ?? '' }
  const { shop } = await ask<{ shop?: { name?: string } }>(
    x,
    `${store}/admin/api/${VERSION}/shop.json`,
    { headers },
  )
  return { ok: true, who: shop?.name || new URL(store).host, key }
}

async function madeKey(
  store: string,
  { client = '', secret = '' }: Record<string, string>,
  x: LookContext,
) {
  const answer = await ask<{ access_token?: string; expires_in?: number }>(
    x,
    `${store}/admin/oauth/access_token`,
    {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({
        grant_type: 'client_credentials',
        client_id: client.trim(),
        client_secret: secret.trim(),
      }),
    },
    (body) => !body.access_token,
  )
  const { access_token: token = '', expires_in: seconds } = answer
  return { token, ...(seconds ? { expires: x.now + seconds * 1_000 } : {}) }
}

/**
 * The store’s host, from its address or that of its admin page. A secret is sent there, so it always
 * lies under Shopify’s own domain.
 */
function storeOf(typed = '') {
  const [, name] = /admin\.shopify\.com\/store\/(.+)/i.exec(typed) ?? []
  const host = hostIn(name ?? typed)
  return host.endsWith(STORES) ? host : host.split('.', 1)[0] + STORES
}
