import type { Door, InboxHook } from '#packages/engine'
import { notHereYet } from '../not-here-yet.ts'

/** Keeps one and rings. Throws 400. */
export function putNotification(_notification: Parameters<InboxHook['notify']>[0]): {
  id: string
  open: string
} {
  return notHereYet('putNotification')
}

export function unreadCount(): number {
  return notHereYet('unreadCount')
}

export function notificationRoutes(_door: Door): void {
  notHereYet('notificationRoutes')
}
