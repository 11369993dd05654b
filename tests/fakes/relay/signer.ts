import { ROUTE_WINDOW_MS } from '#packages/contracts'
import { routeBytes, verify } from '#packages/contracts/tessary-crypto.ts'

/** The device that signed a request; undefined when the signature is old or doesn’t hold. */
export function signerOf(
  headers: Record<string, string | undefined>,
  { method, path, body }: { method: string; path: string; body?: string },
  signPubOf: (device: string) => string | undefined,
): string | undefined {
  const { 'x-device': device = '', 'x-time': time, 'x-signature': signature = '' } = headers
  if (Math.abs(Date.now() - Number(time)) > ROUTE_WINDOW_MS) return undefined
  const bytes = routeBytes(device, { method, path, time: Number(time), body: body ?? '' })
  return verify(signPubOf(device) ?? '', bytes, signature) ? device : undefined
}
