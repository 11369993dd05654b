import { notBuilt } from '../not-built.ts'
import type { OpenTabs } from '../types/tabs.ts'

/** The window’s open tabs; those whose thing is gone are taken off. */
export function readTabs(): OpenTabs {
  return notBuilt('the open tabs')
}
