import { notHereYet } from '../not-here-yet.ts'
import type { Installed } from '../types.ts'

export function installedOf(): Installed {
  return notHereYet('installedOf')
}
