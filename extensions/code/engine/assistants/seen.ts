import { perEngine } from '#packages/engine'
import type { CatalogueDetection, HelperId, HelperTakes } from '#packages/helpers'

export interface DetectedHelper {
  id: HelperId
  state: 'not_installed' | 'signed_out' | 'ready'
  bin?: string
  version?: string
  how?: CatalogueDetection['how']
  takes?: Pick<HelperTakes, 'effort' | 'modes' | 'dirs' | 'images'>
  read?: Pick<HelperTakes, 'efforts' | 'models' | 'all'>
}

/** The last look at the helpers; absent until the first one of this engine has ended. */
export const lastLook = perEngine((): { look?: { at: number; list: DetectedHelper[] } } => ({}))
