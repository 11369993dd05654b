/** What machines are made of. A release’s tag is its version. */
export const COMPUTE_IMAGE = 'images.thetessary.example/compute'

/** In development: built here from `compute/Dockerfile`, and taken before the other. */
export const LOCAL_IMAGE = 'tessary-compute:local'

/** Where an engine listens in them: their `TESSARY_PORT`. */
export const INNER_PORT = '5181'

/** An image that was pulled for machines: in a provider of the person’s own, only these are ours. */
export function isPulledImage(reference: string): boolean {
  return reference.startsWith(`${COMPUTE_IMAGE}:`) && !reference.endsWith(':<none>')
}

/** The same, or one that was built here: in the app’s own copy of a provider. Some put a place before its name. */
export function isComputeImage(reference: string): boolean {
  return isPulledImage(reference) || `/${reference}`.endsWith(`/${LOCAL_IMAGE}`)
}
