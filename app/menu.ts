import { notBuilt } from './not-built.ts'
import type { MenuItem } from './platform/types.ts'

/** Sends the app window’s page back or forward, when that window has the focus. */
export type Go = (where: 'back' | 'forward', byKey: boolean) => void

export function menuTemplate(mac: boolean, go: Go): MenuItem[] {
  return notBuilt('menuTemplate', mac, go)
}
