import { release } from 'node:os'
import type { LibraryModel } from '#packages/models'
import { platformHere } from '#packages/os'
import type { Badge } from '../types.ts'

/** The provider name that runs of the 3D app’s own maker carry, on every system. */
const HERE: Badge = {
  id: 'mac',
  provider: 'apple',
  name: 'This Mac',
  logo: 'apple',
  kind: 'mac',
}

/** macOS 12, the first with Object Capture. */
const FIRST_DARWIN = 21

/** A model that the 3D app makes on this computer, without a provider. */
export function madeHere({ threed }: LibraryModel): boolean {
  return threed?.mac !== undefined
}

/** Its badge; undefined when this computer can’t. */
export function hereBadge(): Badge | undefined {
  return capturesHere() ? HERE : undefined
}

/**
 * Whether Object Capture runs here, as far as it shows without building the 3D app’s tool: a Mac
 * with an Intel processor also can when its graphics have 4 GB, which only that tool can tell.
 */
export function capturesHere({
  platform = platformHere(),
  version = release(),
  arch = process.arch as string,
} = {}): boolean {
  return platform === 'darwin' && arch === 'arm64' && Number.parseInt(version, 10) >= FIRST_DARWIN
}
