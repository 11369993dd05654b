import { defineEngine } from '#packages/engine'
import { bound } from './bound.ts'
import { routes } from './routes.ts'
import { signals } from './signals.ts'
import { start } from './start.ts'

export const engine = defineEngine({
  start: () => start(bound()),
  routes,
  signals: () => signals(bound().loop.chats),
})
