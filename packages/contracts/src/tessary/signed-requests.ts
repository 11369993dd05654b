import { createHash } from 'node:crypto'
import { type DeviceSecret, publicOf, sign } from './device-keys.ts'
import { listBytes } from './encodings.ts'

export interface RouteRequest {
  method: string
  /** As it is asked for, with its query. */
  path: string
  /** The wall clock, in milliseconds. */
  time: number
  body?: string | Uint8Array
}

/** The headers by which the relay knows which device asks. */
export function signRequest(secret: DeviceSecret, request: RouteRequest) {
  const { id } = publicOf(secret)
  return {
    'x-device': id,
    'x-time': String(request.time),
    'x-signature': sign(secret, routeBytes(id, request)),
  }
}

/** What a request’s signature covers. */
export function routeBytes(deviceId: string, request: RouteRequest): Uint8Array<ArrayBuffer> {
  const { method, path, time, body = '' } = request
  const bodyHash = createHash('sha256').update(body).digest('hex')
  return listBytes(['tessary.route.v1', deviceId, method.toUpperCase(), path, time, bodyHash])
}
