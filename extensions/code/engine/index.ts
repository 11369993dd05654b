import { defineEngine } from '#packages/engine'
import { routes } from './routes.ts'
import { signals } from './signals.ts'
import { reset, start, stop } from './start.ts'

export const engine = defineEngine({ start, stop, reset, routes, signals })
