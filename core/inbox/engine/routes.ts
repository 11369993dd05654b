import type { Door } from '#packages/engine'
import { automationRoutes } from './automations/routes.ts'
import { notificationRoutes } from './notifications/notifications.ts'
import { organizeRoutes } from './organize/routes.ts'
import { originRoutes } from './origins/routes.ts'
import { forYouRoutes } from './views/for-you.ts'
import { feedRoutes } from './views/routes.ts'

/** Through these the window, and a linked phone, reads and changes the Inbox. */
export function routes(door: Door) {
  feedRoutes(door)
  organizeRoutes(door)
  automationRoutes(door)
  originRoutes(door)
  notificationRoutes(door)
  forYouRoutes(door)
}
