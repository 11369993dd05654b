import { ask, type Way } from '#packages/engine'
import { WHOAMI } from './addresses.ts'

export const look: NonNullable<Way['look']> = async ({ token }, context) => {
  const init = { headers: { authorization: `Bearer ${token}` } }
  const { name } = await ask(context, WHOAMI, init)
  return { ok: true, ...(name ? { who: String(name), account: String(name) } : {}) }
}
