import type { Engine } from '#packages/engine'

/** Hands designs on as soon as Code knows where to build them. Answers what ends the watching. */
export function watchCode(_e: Engine): () => void {
  throw new Error('not here yet')
}
