import { defineEngine } from '#packages/engine'
import { routes } from './routes/routes.ts'
import { reset, signals, start } from './start.ts'

export const engine = defineEngine({ start, reset, routes, signals })
