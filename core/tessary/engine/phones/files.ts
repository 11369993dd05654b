import type { FeatureState } from '../types/feature-state.ts'

/** A file as a phone gets it. */
export interface PhoneFile {
  ref: string
  name: string
  type: string
  size: number
  /** In base64. */
  data: string
}

/** The file of a thread under a ref such as "<entry>.0". */
export async function fileOf(_n: FeatureState, _ref: string): Promise<PhoneFile> {
  throw new Error('not here yet')
}

export async function fileAt(_n: FeatureState, _ref: string, _path: string): Promise<PhoneFile> {
  throw new Error('not here yet')
}
