import type { Family } from '#packages/parts/src/design/devices.ts'

/** How a drawer draws for each family of targets. */
export const BRIEF: Readonly<Record<Family, string>> = {
  web: '',
  'phone-app': '',
  'tablet-app': '',
  'desktop-app': '',
}
