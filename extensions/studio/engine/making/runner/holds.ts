import { perEngine } from '#packages/engine'

/** By request: ends what the month counts as spent until the charge is known. */
const releases = perEngine(() => new Map<string, () => void>())

/** The month counts the request’s price as spent until it ends. */
export function holdPrice(request: string, release: () => void) {
  releasePrice(request)
  releases().set(request, release)
}

/** To be called with the write of the charge. */
export function releasePrice(request: string) {
  releases().get(request)?.()
  releases().delete(request)
}
