import { type Door, ownCall } from '#packages/engine'

/** What is read of a service that the connect code knows. */
export interface Service {
  id: string
  name: string
  /** How much connecting asks of the person: 1, or more. */
  effort?: number
  accounts?: { failed?: boolean }[]
  /** Connecting a new account failed. */
  unfinished?: boolean
}

/** The connect code’s services, as this engine’s own door answers them. */
export async function services(door: Door): Promise<Service[]> {
  const answer = await door.request('/services', {}, ownCall({ origin: 'app', app: 'settings' }))
  if (!answer.ok) throw new Error(`GET /services: ${answer.status}`)
  return answer.json()
}
