import { TessaryError } from '#packages/contracts'
import { bridge } from '../shell/bridge.ts'
import type { ScreenCard } from './screen.ts'

/** The engine that this page talks to. */
const door = { url: '', token: '' }

/** Learns where the door is. Whatever else is here works once this has ended. */
export async function findDoor() {
  const token = new URLSearchParams(location.search).get('token')
  if (token) {
    sessionStorage.setItem('token', token)
    history.replaceState(null, '', location.pathname + location.hash)
  }
  const answer = bridge.engine ? await bridge.engine() : await (await fetch('engine.json')).json()
  door.url = answer.url ?? ''
  door.token = answer.token ?? sessionStorage.getItem('token') ?? ''
}

/** Asks a route of the door’s. A failure is thrown as a `TessaryError`: `problemOf` has its words. */
export async function request<Answer = unknown>(
  method: 'GET' | 'POST' | 'PUT' | 'DELETE',
  path: string,
  body?: unknown,
): Promise<Answer> {
  const headers = { authorization: `Bearer ${door.token}`, 'content-type': 'application/json' }
  const response = await fetch(door.url + path, { method, headers, body: JSON.stringify(body) })
  const answer = await response.json()
  if (response.ok) return answer
  const { error, detail, fix } = answer
  throw new TessaryError(error, { detail, fix, status: response.status })
}

export function read<Answer = unknown>(path: string): Promise<Answer> {
  return request('GET', path)
}

/** Presses a function as the person. */
export function call(name: string, input: Record<string, unknown> = {}): Promise<ScreenCard> {
  return request('POST', `/functions/${encodeURIComponent(name)}`, { input })
}

/** The address of a picture, video or sound that a view names by its path on the door. */
export function source(path: string): string {
  const address = new URL(path, door.url)
  address.searchParams.set('token', door.token)
  return address.href
}
