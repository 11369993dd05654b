import type { CatalogueDetection, HelperId, HelperTakes } from '#packages/helpers'
import { notHereYet } from '../not-here-yet.ts'

export interface DetectedHelper {
  id: HelperId
  state: 'not_installed' | 'signed_out' | 'ready'
  bin?: string
  version?: string
  how?: CatalogueDetection['how']
  takes?: Pick<HelperTakes, 'effort' | 'modes' | 'dirs' | 'images'>
  read?: Pick<HelperTakes, 'efforts' | 'models' | 'all'>
}

/** Joins the look that is under way. */
export async function detectAll(): Promise<DetectedHelper[]> {
  return notHereYet('detectAll')
}

/** With `fresh` it waits for a new look. */
export async function detected(_options: { fresh?: boolean } = {}): Promise<DetectedHelper[]> {
  return notHereYet('detected')
}
