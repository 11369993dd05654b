import { present } from '#packages/contracts'
import { ask, type Way } from '#packages/engine'
import { API, type FigmaUser } from './api.ts'

export const look: NonNullable<Way['look']> = async ({ token = '' }, context) => {
  const init = { headers: { 'x-figma-token': token } }
  const { handle, email } = await ask<FigmaUser>(context, `${API}/v1/me`, init)
  return { ok: true, ...present({ who: handle || email, account: email }) }
}
